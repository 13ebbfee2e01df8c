import { APP_KVS_ZRN_B_W } from '@/core/constants'
import type { Company } from '../world'

const system = {
  bill_must_select_person: 0,
  bill_must_select_branch: 0,
  dhd_out_stock: 0,
  bill_over_print: 0,
}

const company = (id: number, app_no: string, name: string): Company => ({
  id,
  tenant: { id: id + 100, name },
  app: { id, app_name: '澜企', app_no, service_tel: '400-800-0000' },
  app_id: APP_KVS_ZRN_B_W,
  system: { ...system },
})

export const FULAI = 57
export const HEXI = 58

export const createCompanies = () => [
  company(FULAI, '3', '福来百货商行'),
  company(HEXI, '7', '河西日用品批发'),
]
