import { areaList } from '@vant/area-data'
import { S2S } from './convert'

const LEVELS = [areaList.province_list, areaList.city_list, areaList.county_list]
const [ID, NAME] = [0, 1]

/** A province, a city in it and a county in that, by their ids or names, as far as they are found. */
function findRegions(wanted: unknown[], by: number) {
  const found: [id: string, name: string][] = []
  for (const [level, regions] of LEVELS.entries()) {
    // Two digits of an id for each level: a region's begins as the one that it lies in.
    const around = found[level - 1]?.[ID].slice(0, level * 2) ?? ''
    const region = Object.entries(regions).find(
      (entry) => entry[ID].startsWith(around) && entry[by] === S2S(wanted[level]),
    )
    if (!region) break
    found.push(region)
  }
  return found
}

export const getAreaID = (province: string, city: string, county: string) =>
  findRegions([province, city, county], NAME).map(([id]) => id)

type AreaId = string | number

export function getAreaName(province_id: AreaId, city_id: AreaId, county_id: AreaId) {
  const regions = findRegions([province_id, city_id, county_id], ID)
  const [province = '', city = '', county = ''] = regions.map(([, name]) => name)
  return { province, city, county }
}

export const getCountyArray = (ids: AreaId[] = []) =>
  ids
    .map((id) => areaList.county_list[S2S(id)])
    .filter(Boolean)
    .join(',')
