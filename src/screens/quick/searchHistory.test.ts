/*
 * Checks that the search history follows the user when the sign-in happens while the page is open.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { getCookie, setCookie } from '@/core/comDriver'
import { EVENT_CHECK_USER_AFTER } from '@/core/constants'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import { useSearchHistory } from './searchHistory'

test('after signing in on the search page, new entries are added to the history of that user', async () => {
  lxapp.event = new Event()
  // The storage key contains the ids 7 and 3 that are set below.
  const own = '7_3fast_search_history'
  setCookie(own, [{ id: 1, name: '可乐' }])
  let search!: ReturnType<typeof useSearchHistory>
  mount({
    setup() {
      search = useSearchHistory()
      return () => ''
    },
  })
  // The ids change after mounting, so the history was first read under another key. Without the
  // event, saving would overwrite this user's stored entry with a list that lacks it.
  Object.assign(lxapp, { tenant_app: { id: 7 }, operator: { id: 3 } })
  await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  search.saveHistory({ id: 2, name: '纸巾' })
  expect(getCookie(own)).toEqual([
    { id: 2, name: '纸巾' },
    { id: 1, name: '可乐' },
  ])
})
