import { DomUtil, Renderer, type Bounds, type Map } from 'leaflet'
import type { Box } from '@contract/rules/china/outlines'

/**
 * The part of the flat world that is being painted: a point's pixel is its place times `scale` less
 * `left`, `top`.
 */
export interface View {
  scale: number
  left: number
  top: number
  box: Box
  zoom: number
}
interface CanvasLayer extends Renderer {
  repaint(): void
}
/** The parts of the map library's own renderer that this one uses. */
interface Inside {
  _map: Map & { _animatingZoom?: boolean }
  _container: HTMLCanvasElement
  _bounds?: Bounds
  _update(): void
  follow(): void
  repaint(): void
}

/** One canvas over the whole map, painted anew when the map stands still or its edge comes near. */
export function canvasLayer(paint: (pen: CanvasRenderingContext2D, view: View) => void) {
  const base = Renderer.prototype as unknown as Record<string, (this: Inside) => void>
  let cost = 0
  const Layer = Renderer.extend({
    options: { padding: 0.1 },
    _initContainer(this: Inside) {
      this._container = document.createElement('canvas')
    },
    _destroyContainer(this: Inside) {
      this._container.remove()
    },
    _update(this: Inside) {
      if (this._map._animatingZoom && this._bounds) return
      base._update!.call(this)
      this.repaint()
    },
    getEvents(this: Inside) {
      const events = (base.getEvents as unknown as (this: Inside) => object).call(this)
      return { ...events, move: () => this.follow() }
    },
    /** While a finger moves the map no empty edge comes into view, where painting is quick. */
    follow(this: Inside) {
      const { _map: map, _bounds: bounds } = this
      if (cost > 60) return
      const size = map.getSize()
      const corner = map.containerPointToLayerPoint([0, 0])
      if (bounds && !map._animatingZoom && !bounds.contains([corner, corner.add(size)] as never))
        this._update()
    },
    repaint(this: Inside) {
      const { _map: map, _container: canvas, _bounds: bounds } = this
      if (!map || !bounds) return
      const size = bounds.getSize()
      const density = Math.min(2, devicePixelRatio)
      DomUtil.setPosition(canvas, bounds.min!)
      canvas.width = size.x * density
      canvas.height = size.y * density
      canvas.style.width = `${size.x}px`
      canvas.style.height = `${size.y}px`
      const pen = canvas.getContext('2d')!
      pen.scale(density, density)
      const zoom = map.getZoom()
      const scale = 256 * 2 ** zoom
      const { x: left, y: top } = map.getPixelOrigin().add(bounds.min!)
      const box: Box = [left, top, left + size.x, top + size.y].map((n) => n / scale) as Box
      const start = performance.now()
      paint(pen, { scale, left, top, box, zoom })
      requestAnimationFrame(() => requestAnimationFrame(() => (cost = performance.now() - start)))
    },
  })
  return new (Layer as unknown as new () => CanvasLayer)()
}
