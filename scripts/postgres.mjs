import { existsSync } from 'node:fs'
import { installDebianPackage } from './debian.mjs'

const folder = process.env.POSTGRES_PATH ?? '/usr/lib/postgresql/15/bin'
const isInstalled = () => existsSync(`${folder}/initdb`)

/** The folder of PostgreSQL's programs, if there is one. Where Debian's package can be installed, it is. */
export function findPostgres() {
  if (isInstalled() || (installDebianPackage('postgresql-15', 'the races between calls') && isInstalled())) return folder
  if (!process.env.CI) return undefined
  console.error('No PostgreSQL 15 found. Install it, or set POSTGRES_PATH to the folder of its programs.')
  process.exit(1)
}
