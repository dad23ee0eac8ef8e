/*
 * Puts the audio module on `window`, where evaluated code finds it.
 */
import * as audio from '@/platform/audio'

Object.assign(window, { audio })
