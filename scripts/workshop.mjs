import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Packages that are needed once, to make a file that stays in the project: installed in a folder
 * that goes when the script ends.
 */
export function workshop(...packages) {
  const folder = mkdtempSync(join(tmpdir(), 'workshop-'))
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
  const options = ['--no-audit', '--no-fund', '--prefix', folder]
  execFileSync('npm', ['install', ...options, ...packages], { stdio: 'inherit' })
  return {
    require: createRequire(join(folder, 'package.json')),
    inPackage: (...path) => join(folder, 'node_modules', ...path),
  }
}
