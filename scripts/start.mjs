// Builds what changed and runs the program against the practice service.
import './build.mjs'
import { pathToFileURL } from 'node:url'
import { root } from './setup.mjs'

await import(pathToFileURL(`${root}/dist/service/main.js`).href)
