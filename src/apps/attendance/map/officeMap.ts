// A web page of its own, which the clock pages show in a frame: the offices and the member on a map.
import * as leaflet from 'leaflet'
import 'leaflet/dist/leaflet.css'
import type { Position } from '@/kit/location'
import type { AttendanceOffice, Place } from '@/model/attendance'
import './officeMap.css'

interface MapData {
  center?: Place | null
  position?: Position | null
  offices?: AttendanceOffice[]
}

const ZOOM = 14
const NOWHERE: Place = { longitude: 121.50547, latitude: 31.236532 }

const at = ({ latitude, longitude }: Place): leaflet.LatLngTuple => [latitude, longitude]

/** Names come from people, and a tip would read a text as HTML. */
const plain = (text: string) => Object.assign(document.createElement('span'), { textContent: text })

const Grid = leaflet.GridLayer.extend({
  createTile: () => Object.assign(document.createElement('div'), { className: 'grid-tile' }),
})

/** A deployment may name a tile service. Without one there is a plain grid, whose scale tells the distances. */
const baseLayer = (): leaflet.Layer => {
  const tiles = import.meta.env.VITE_MAP_TILES
  return tiles ? leaflet.tileLayer(tiles) : new Grid()
}

/** The member's is the smaller one, so that both show where he stands at an office. */
const SIZES = { office: 26, me: 18 }

function pin(place: Place, kind: keyof typeof SIZES, name: string) {
  const icon = leaflet.divIcon({ className: `pin pin-${kind}`, iconSize: [SIZES[kind], SIZES[kind]] })
  return leaflet.marker(at(place), {
    icon,
    title: name,
    alt: name,
    keyboard: false,
    zIndexOffset: kind === 'me' ? 1000 : 0,
  })
}

function draw({ center, position, offices = [] }: MapData) {
  const middle = at(center ?? position ?? NOWHERE)
  const map = leaflet.map('map', { zoomControl: false, attributionControl: false })
  baseLayer().addTo(map)
  leaflet.control.scale({ imperial: false }).addTo(map)
  for (const office of offices) {
    leaflet.circle(at(office), { radius: office.radius, className: 'range', interactive: false }).addTo(map)
    const marker = pin(office, 'office', office.name ?? '').addTo(map)
    if (office.name) marker.bindTooltip(plain(office.name), { permanent: true, direction: 'top', offset: [0, -12] })
  }
  if (position) pin(position, 'me', `我的位置 ${position.name}`).addTo(map)
  map.whenReady(() => parent.postMessage({ data: { action: 'loaded' } }, location.origin))
  map.setView(middle, ZOOM)
  document.getElementById('center')!.addEventListener('click', () => map.setView(middle))
}

const data = new URLSearchParams(location.search).get('data')
if (data) draw(JSON.parse(data) as MapData)
