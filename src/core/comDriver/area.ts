import { lazyModule } from '../lazyModule'
import { S2S } from './convert'

interface Region {
  id: string
  name: string
}

/** An id has two digits each for the province, the city and the county, in this order. */
const DIGITS_PER_LEVEL = 2

const loadRegions = lazyModule(() => import('@vant/area-data'))

export const getAreaList = async () => (await loadRegions()).areaList

/**
 * Finds a province, a city in that province and a county in that city, either by their ids or by their names. If the
 * city is unknown, the result only contains the province.
 */
async function findRegionsBy(field: 'id' | 'name', searchedValues: unknown[]) {
  const { province_list, city_list, county_list } = await getAreaList()
  const found: Region[] = []
  let parentPrefix = ''
  for (const [level, list] of [province_list, city_list, county_list].entries()) {
    const searchedValue = S2S(searchedValues[level])
    const regions = Object.entries(list).map(([id, name]) => ({ id, name }))
    const regionsInParent = regions.filter(({ id }) => id.startsWith(parentPrefix))
    const region = regionsInParent.find((each) => each[field] === searchedValue)
    if (!region) break
    found.push(region)
    parentPrefix = region.id.slice(0, (level + 1) * DIGITS_PER_LEVEL)
  }
  return found
}

/** Returns the ids of a province, a city and a county. The list ends before the first name that is not found. */
export async function getAreaID(province: string, city: string, county: string) {
  const found = await findRegionsBy('name', [province, city, county])
  return found.map(({ id }) => id)
}

type AreaId = string | number

export async function getAreaName(province_id: AreaId, city_id: AreaId, county_id: AreaId) {
  const found = await findRegionsBy('id', [province_id, city_id, county_id])
  const [province = '', city = '', county = ''] = found.map(({ name }) => name)
  return { province, city, county }
}

export async function getCountyArray(ids: AreaId[] = []) {
  const { county_list } = await getAreaList()
  return ids
    .map((id) => county_list[S2S(id)])
    .filter(Boolean)
    .join(',')
}
