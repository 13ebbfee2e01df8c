import { lazyModule } from '../lazyModule'
import { S2S } from './convert'

const [ID, NAME] = [0, 1]

const loadRegions = lazyModule(() => import('@vant/area-data'))

/** All provinces, cities and counties. */
export const getAreaList = async () => (await loadRegions()).areaList

/**
 * Finds a province, a city in it and a county in that city, by their ids or names. The result ends before the first
 * one that is not found.
 */
async function findRegions(idsOrNames: unknown[], column: number) {
  const { province_list, city_list, county_list } = await getAreaList()
  const found: [id: string, name: string][] = []
  for (const [level, list] of [province_list, city_list, county_list].entries()) {
    // Ids have two digits for each level, so the id of a city begins with the digits of its province.
    const parentPrefix = found[level - 1]?.[ID].slice(0, level * 2) ?? ''
    const region = Object.entries(list).find(
      (entry) => entry[ID].startsWith(parentPrefix) && entry[column] === S2S(idsOrNames[level]),
    )
    if (!region) break
    found.push(region)
  }
  return found
}

export const getAreaID = async (province: string, city: string, county: string) =>
  (await findRegions([province, city, county], NAME)).map(([id]) => id)

type AreaId = string | number

export async function getAreaName(province_id: AreaId, city_id: AreaId, county_id: AreaId) {
  const found = await findRegions([province_id, city_id, county_id], ID)
  const [province = '', city = '', county = ''] = found.map(([, name]) => name)
  return { province, city, county }
}

export async function getCountyArray(ids: AreaId[] = []) {
  const { county_list } = await getAreaList()
  return ids
    .map((id) => county_list[S2S(id)])
    .filter(Boolean)
    .join(',')
}
