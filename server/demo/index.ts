import type { Db } from '../db/connection'

export async function seedIfNew(_db: Db) {}
