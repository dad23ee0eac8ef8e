import type { DemoStep } from '../../demo/world'

export const seed: DemoStep = async () => {}
