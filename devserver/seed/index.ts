import type { Company, Person } from '../world'
import { createCompanies } from './companies'
import { createPeople } from './people'

export const createSeed = (): { companies: Company[]; people: Person[] } => ({
  companies: createCompanies(),
  people: createPeople(),
})
