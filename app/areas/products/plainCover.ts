/** For a film whose first frame this browser can't draw: the play mark stands on plain ground. */
export function plainCover(): string {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = 720
  const context = canvas.getContext('2d')!
  const ground = context.createLinearGradient(0, 0, 0, 720)
  ground.addColorStop(0, '#4e5969')
  ground.addColorStop(1, '#1d2129')
  context.fillStyle = ground
  context.fillRect(0, 0, 720, 720)
  return canvas.toDataURL('image/jpeg', 0.8)
}
