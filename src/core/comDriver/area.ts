import { lazyModule } from '../lazyModule'
import { S2S } from './convert'

type Region = [id: string, name: string]
const ID = 0
const NAME = 1

const loadRegions = lazyModule(() => import('@vant/area-data'))

/** All provinces, cities and counties. */
export const getAreaList = async () => (await loadRegions()).areaList

/**
 * Finds a province, a city in that province and a county in that city. All three are given by id, or all by name. If
 * the city is not found, for example, the result only contains the province.
 */
async function findRegions(idsOrNames: unknown[], searchedField: typeof ID | typeof NAME) {
  const { province_list, city_list, county_list } = await getAreaList()
  const levels = [province_list, city_list, county_list].map((list) => Object.entries(list))
  const found: Region[] = []
  let parentDigits = ''
  for (const [level, regions] of levels.entries()) {
    const idOrName = S2S(idsOrNames[level])
    const regionsInParent = regions.filter(([id]) => id.startsWith(parentDigits))
    const region = regionsInParent.find((each) => each[searchedField] === idOrName)
    if (!region) break
    found.push(region)
    // Ids have two digits for each level, so the ids of all cities begin with the first two digits of their province.
    parentDigits = region[ID].slice(0, found.length * 2)
  }
  return found
}

/** Returns the ids of a province, a city and a county. Those that are not found are missing at the end of the list. */
export const getAreaID = async (province: string, city: string, county: string) =>
  (await findRegions([province, city, county], NAME)).map(([id]) => id)

type AreaId = string | number

export async function getAreaName(province_id: AreaId, city_id: AreaId, county_id: AreaId) {
  const found = await findRegions([province_id, city_id, county_id], ID)
  const [province = '', city = '', county = ''] = found.map(([, name]) => name)
  return { province, city, county }
}

/** Returns the names of counties as one text, separated by commas. */
export async function getCountyArray(ids: AreaId[] = []) {
  const { county_list } = await getAreaList()
  return ids
    .map((id) => county_list[S2S(id)])
    .filter(Boolean)
    .join(',')
}
