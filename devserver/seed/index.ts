import { startOfToday } from '../ledger'
import type { Company, Person } from '../world'
import { createCompanies } from './companies'
import { createPeople } from './people'

interface Seed {
  companies: Company[]
  people: Person[]
}

let cachedSeed: Seed & { day: number }

/** Creates the demo data. As this takes a moment, it is done once a day, and each world gets a copy. */
export function createSeed(): Seed {
  const day = startOfToday()
  if (cachedSeed?.day !== day)
    cachedSeed = { day, companies: createCompanies(), people: createPeople() }
  const { companies, people } = structuredClone(cachedSeed)
  return { companies, people }
}
