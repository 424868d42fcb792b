/** Pictures of goods as a supplier would send them: the goods alone, on a light ground with a soft shadow. */
export interface Drawing {
  /** Side of the square that the shapes are drawn in. */
  box: number
  ground: string
  defs?: string
  shapes: string
}

const SHARED_DEFS = `<linearGradient id="cyl"><stop offset="0" stop-color="#000" stop-opacity=".28"/><stop offset=".16" stop-color="#fff" stop-opacity=".18"/><stop offset=".3" stop-color="#fff" stop-opacity=".42"/><stop offset=".46" stop-color="#fff" stop-opacity=".04"/><stop offset=".8" stop-color="#000" stop-opacity=".12"/><stop offset="1" stop-color="#000" stop-opacity=".34"/></linearGradient>
<linearGradient id="down" x2="0" y2="1"><stop offset="0" stop-color="#fff" stop-opacity=".3"/><stop offset="1" stop-color="#000" stop-opacity=".14"/></linearGradient>
<filter id="soft" x="-50%" y="-120%" width="200%" height="340%"><feGaussianBlur stdDeviation="5"/></filter>`

const picture = (ground: string, defs: string, shapes: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 240"><defs><radialGradient id="bg" cx=".5" cy=".42" r=".75"><stop offset="0" stop-color="#fff"/><stop offset="1" stop-color="${ground}"/></radialGradient>${SHARED_DEFS}${defs}</defs><rect width="240" height="240" fill="url(#bg)"/>${shapes}</svg>`

const inside = ({ box, shapes }: Drawing, x: number, y: number, side: number) =>
  `<svg x="${x}" y="${y}" width="${side}" height="${side}" viewBox="0 0 ${box} ${box}">${shapes}</svg>`

/** Where one, two or three goods stand in a picture: left, top and side. */
const SPOTS: [number, number, number][][] = [
  [[0, 0, 240]],
  [
    [-8, 34, 156],
    [94, 46, 156],
  ],
  [
    [-10, 6, 140],
    [110, 6, 140],
    [46, 88, 150],
  ],
]

/** One goods, or up to three that are sold together. */
export function draw(...drawings: Drawing[]): string {
  const shown = drawings.slice(0, 3)
  const spots = SPOTS[shown.length - 1] ?? []
  const defs = [...new Set(shown.map((drawing) => drawing.defs ?? ''))].join('')
  const shapes = shown.map((drawing, place) => inside(drawing, ...spots[place]!)).join('')
  return picture(shown[0]?.ground ?? '#eef1f4', defs, shapes)
}
