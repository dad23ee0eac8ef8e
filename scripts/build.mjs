/*
 * Installs first, then asks for a build with `always` set.
 */
import { build, install } from './prepare.mjs'

install()
build({ always: true })
