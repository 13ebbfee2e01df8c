import { execFileSync, spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { delimiter, join } from 'node:path'

/** The one without windows is the quickest. */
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

/** The test tool's own download, where there is one. */
function downloadedBrowser() {
  try {
    const { chromium } = createRequire(import.meta.url)('@playwright/test')
    return [chromium.executablePath()].find(existsSync)
  } catch {
    return undefined
  }
}

/** The Chromium that browser tests and benchmarks drive: CHROMIUM_PATH, one on the path, or the test tool's own. */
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

/** Installs the system's Chromium package, or else the test tool's own download. */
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
