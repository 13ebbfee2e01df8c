import { execFileSync, spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, join } from 'node:path'

/** The commands of Chromium, in order of preference. The one without windows is the fastest. */
const browserNames = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
]

const isExecutable = (path) => {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The browser that Playwright has downloaded, if any. */
function downloadedBrowser() {
  try {
    const { chromium } = createRequire(import.meta.url)('@playwright/test')
    return [chromium.executablePath()].find(existsSync)
  } catch {
    return undefined
  }
}

/**
 * The path of the Chromium for browser tests and benchmarks: from CHROMIUM_PATH, from PATH or from Playwright's
 * download.
 */
export function browserPath() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return (
    process.env.CHROMIUM_PATH ||
    browserNames
      .flatMap((name) => folders.map((folder) => join(folder, name)))
      .find(isExecutable) ||
    downloadedBrowser()
  )
}

/** Installs Chromium from the system's packages or, if that fails, lets Playwright download it. */
export function installBrowser() {
  console.log('Installing Chromium …')
  if (process.platform === 'linux') {
    const sudo = process.getuid() === 0 ? [] : ['sudo', '-n']
    const run = (...args) => {
      const [command, ...rest] = [...sudo, ...args]
      return spawnSync(command, rest, { stdio: ['ignore', 'ignore', 'inherit'] }).status === 0
    }
    const install = (browser) => run('apt-get', 'install', '-y', browser, 'fonts-noto-cjk')
    if (run('apt-get', 'update') && browserNames.slice(0, 2).some(install)) return
  }
  execFileSync('npx', ['playwright', 'install', 'chromium'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
}
