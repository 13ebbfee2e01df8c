// Installs missing packages and, with --browser, Chromium. Runs before the client is started or tested.
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { browserPath, installBrowser } from './browser.mjs'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Node.js 20.19 or later is needed, this is ${process.version}.`)
  process.exit(1)
}

const readPackages = (path) =>
  existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {}

/**
 * Whether every package of the lock file is installed in the right version. Optional packages, e.g. for other
 * systems, do not count.
 */
function arePackagesInstalled() {
  const installed = readPackages('node_modules/.package-lock.json')
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, entry]) => !path || entry.optional || installed[path]?.version === entry.version,
  )
}

if (!arePackagesInstalled()) {
  console.log('Installing packages …')
  execFileSync('npm', ['ci', '--include=dev', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
}

if (process.argv.includes('--browser') && !browserPath()) installBrowser()
