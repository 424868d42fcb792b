/*
 * Holds the goods' drawings as SVG fragments and finds them by goods name or, for variants, by
 * goods and value name. A `Drawing` carries only its inner shapes; `draw` adds the background and
 * the shared `cyl`, `down` and `soft` definitions that these shapes refer to. `studio` drawings
 * use a square of 240 and nothing but the shared definitions, `photo` drawings a square of 160 and
 * gradients of their own. Up to three drawings end up in one SVG, so gradient ids must differ
 * between them. In `goodsPictures` a short name must stay below longer names that contain it.
 */
import type { Drawing } from './draw'

/**
 * Sets no `defs`, so shapes passed here can refer only to the shared definitions. The ground
 * colour counts only when the drawing comes first in a picture.
 */
const studio = (shapes: string, ground = '#eef1f4'): Drawing => ({ box: 240, ground, shapes })

/**
 * Comes first in each drawing, because SVG paints in document order and the goods must cover the
 * shadow's upper half. `y` is the line they stand on.
 */
const shadow = (x: number, y: number, w: number, h = 9) =>
  `<ellipse cx="${x}" cy="${y}" rx="${w}" ry="${h}" fill="#1b2a38" opacity=".26" filter="url(#soft)"/>`
/**
 * A whole attribute, placed bare inside a `text` tag. The generic family at the end lets the label
 * appear even where neither named font is installed.
 */
const font = 'font-family="Noto Sans CJK SC, PingFang SC, sans-serif"'

/**
 * The bottle's outline appears twice, first in colour and then filled with `cyl` for the round
 * shading, so a change of shape must be made in both. The label runs from 86 to 154, exactly the
 * width of the body, and is shaded separately because it is painted over the first shading.
 */
const water = studio(
  `${shadow(122, 208, 44)}
<path id="b" d="M109 54C109 72 86 80 86 106V192Q86 207 101 207H139Q154 207 154 192V106C154 80 131 72 131 54Z" fill="#cfeaf7"/>
<path d="M109 54C109 72 86 80 86 106V192Q86 207 101 207H139Q154 207 154 192V106C154 80 131 72 131 54Z" fill="url(#cyl)" opacity=".75"/>
<path d="M86 118H154V162H86Z" fill="#1576c4"/><path d="M86 150Q104 136 120 146T154 138V162H86Z" fill="#6fc3ee"/>
<path d="M86 118H154V162H86Z" fill="url(#cyl)" opacity=".8"/>
<text x="120" y="139" font-size="17" font-weight="700" text-anchor="middle" fill="#fff" ${font}>山泉</text>
<g stroke="#fff" stroke-opacity=".7" stroke-width="2" fill="none"><path d="M88 174Q120 181 152 174"/><path d="M88 186Q120 193 152 186"/><path d="M89 104Q120 110 151 104"/></g>
<rect x="106" y="33" width="28" height="21" rx="4" fill="#1d6fc0"/><rect x="106" y="33" width="28" height="21" rx="4" fill="url(#cyl)"/>`,
  '#e6eff5',
)

/**
 * The tissue is painted again after the box top and its slot, so that it seems to come out of the
 * opening. The last path lays `down` over the front, lettering included, which makes the print
 * part of the box.
 */
const tissue = studio(
  `${shadow(122, 196, 82, 10)}
<path d="M92 74Q104 46 124 52Q150 40 152 74Z" fill="#fff"/><path d="M92 74Q104 46 124 52Q118 62 122 74Z" fill="#e9edf0"/>
<path d="M58 70H182Q196 72 200 92L202 108H38L40 92Q44 72 58 70Z" fill="#f4ead6"/>
<ellipse cx="121" cy="78" rx="42" ry="7" fill="#d9c9a8"/><path d="M94 79Q104 50 124 56Q148 46 148 79Q121 86 94 79Z" fill="#fff"/><path d="M124 56Q116 66 121 82Q106 82 94 79Q104 50 124 56Z" fill="#eef1f3"/>
<path d="M38 102Q120 96 202 102L204 180Q204 194 190 195H50Q36 194 36 180Z" fill="#faf3e4"/>
<path d="M36 150Q90 120 204 158V180Q204 194 190 195H50Q36 194 36 180Z" fill="#7fae6a"/><path d="M36 168Q110 140 204 172V180Q204 194 190 195H50Q36 194 36 180Z" fill="#5d9350"/>
<text x="62" y="138" font-size="25" font-weight="700" fill="#4a6b3c" ${font}>原木抽纸</text>
<path d="M38 102Q120 96 202 102L204 180Q204 194 190 195H50Q36 194 36 180Z" fill="url(#down)" opacity=".5"/>`,
  '#f1eee8',
)

/**
 * Colours run from the top towel to the bottom one.
 */
const towel = (one: string, two: string, three: string) => {
  // `x` moves the left edge and takes the same amount off the width, so the right edge stays at
  // 196: with 3, the fold starts at 47 and is 149 wide.
  const fold = (y: number, color: string, x = 0) =>
    `<rect x="${44 + x}" y="${y}" width="${152 - x}" height="36" rx="17" fill="${color}"/><rect x="${44 + x}" y="${y}" width="${152 - x}" height="36" rx="17" fill="url(#down)" opacity=".7"/>
<path d="M${188} ${y + 8}H${66 + x}Q${56 + x} ${y + 10} ${56 + x} ${y + 18}T${66 + x} ${y + 28}H188" fill="none" stroke="#000" stroke-opacity=".13" stroke-width="2.4"/><path d="M166 ${y + 1}V${y + 35}M172 ${y + 1}V${y + 35}" stroke="#fff" stroke-opacity=".55" stroke-width="2.6"/>`
  // Painted from the bottom up. Folds are 36 high but only 35 apart, so each covers the upper edge
  // of the one below and no gap shows. The small offsets keep the pile from looking ruled.
  return studio(
    `${shadow(122, 196, 80, 9)}${fold(160, three)}${fold(125, two, 3)}${fold(90, one, 1)}`,
    '#f0eeec',
  )
}

/**
 * The second loop of the outline is the hole of the handle. `evenodd` cuts it out whichever way
 * the loop runs, and the shading path needs it as well, or it would darken the hole.
 */
const detergent = studio(
  `${shadow(124, 208, 56)}
<path d="M74 100Q76 78 100 76L106 70H142L150 78Q174 84 174 112V192Q174 207 159 207H89Q74 207 74 192ZM150 104Q144 106 146 120L150 146Q154 154 160 148V114Q158 102 150 104Z" fill="#5b4bd6" fill-rule="evenodd"/>
<path d="M74 100Q76 78 100 76L106 70H142L150 78Q174 84 174 112V192Q174 207 159 207H89Q74 207 74 192ZM150 104Q144 106 146 120L150 146Q154 154 160 148V114Q158 102 150 104Z" fill="url(#cyl)" fill-rule="evenodd" opacity=".85"/>
<rect x="104" y="38" width="40" height="34" rx="6" fill="#f3f4fb"/><rect x="104" y="38" width="40" height="34" rx="6" fill="url(#cyl)" opacity=".7"/>
<path d="M82 118Q112 108 140 118V188Q112 198 82 188Z" fill="#fff"/><circle cx="111" cy="168" r="13" fill="#57c7e8"/><circle cx="122" cy="177" r="7" fill="#a7e3f4"/><circle cx="100" cy="178" r="5" fill="#a7e3f4"/>
<text x="111" y="144" font-size="19" font-weight="700" text-anchor="middle" fill="#3d2fb0" ${font}>深层净</text>`,
  '#ecebf4',
)

/**
 * The steel ring reaches from 68 to 81 and so overlaps the lid, which ends at 70, and the body,
 * which starts at 78. It is painted between them, so the lid lies over the ring and the ring over
 * the body.
 */
const thermos = studio(
  `${shadow(122, 210, 40)}
<rect x="88" y="78" width="64" height="130" rx="13" fill="#1f5f5b"/><rect x="88" y="78" width="64" height="130" rx="13" fill="url(#cyl)"/>
<rect x="92" y="68" width="56" height="13" fill="#d6dadd"/><rect x="92" y="68" width="56" height="13" fill="url(#cyl)"/>
<rect x="90" y="32" width="60" height="38" rx="9" fill="#26302f"/><rect x="90" y="32" width="60" height="38" rx="9" fill="url(#cyl)" opacity=".8"/>
<path d="M112 132H128M112 139H128" stroke="#cfe3e0" stroke-width="2.4" opacity=".8"/>`,
  '#e9eeed',
)

/**
 * Only the mouse is turned by 14 degrees; the shadow stays outside the group and remains level.
 * The shading turns along, as its gradient is measured on the shape inside the group.
 */
const mouse = studio(
  `${shadow(126, 196, 58, 12)}
<g transform="rotate(14 120 120)"><path d="M120 42C156 42 164 74 164 112C164 164 152 200 120 200C88 200 76 164 76 112C76 74 84 42 120 42Z" fill="#3b424b"/>
<path d="M120 42C156 42 164 74 164 112C164 164 152 200 120 200C88 200 76 164 76 112C76 74 84 42 120 42Z" fill="url(#cyl)" opacity=".7"/>
<path d="M120 42V104M77 106Q120 122 163 106" stroke="#15181c" stroke-width="2.6" fill="none"/><rect x="112" y="60" width="16" height="32" rx="8" fill="#15181c"/><rect x="115.500" y="65" width="9" height="22" rx="4.500" fill="#7b8591"/></g>`,
  '#e9ecef',
)

/**
 * Front and side are separate faces that meet at x 142. The side gets its depth from darker
 * colours instead of `cyl`, which would make the carton look round. The final `down` covers the
 * front alone.
 */
const juice = studio(
  `${shadow(124, 208, 52)}
<path d="M84 84L96 52H150L142 84Z" fill="#ff9d2e"/><path d="M142 84L150 52L164 78V82Z" fill="#d97a12"/><rect x="94" y="38" width="58" height="15" rx="2" fill="#ffb65c"/><path d="M94 45H152" stroke="#e88a1d" stroke-width="1.500"/>
<path d="M84 84H142V208H84Z" fill="#fff6e6"/><path d="M142 84L164 80V198L142 208Z" fill="#e9d7b8"/>
<path d="M84 146H142V208H84Z" fill="#ff9d2e"/><path d="M142 146L164 141V198L142 208Z" fill="#dd7f16"/>
<circle cx="113" cy="152" r="22" fill="#ffb648"/><circle cx="113" cy="152" r="17" fill="#ffd48a"/><path d="M113 135V169M96 152H130M101 140L125 164M125 140L101 164" stroke="#ffb648" stroke-width="2.500"/>
<text x="113" y="114" font-size="21" font-weight="700" text-anchor="middle" fill="#d2670a" ${font}>鲜橙</text><path d="M84 84H142V208H84Z" fill="url(#down)" opacity=".35"/>`,
  '#f5efe6',
)

/**
 * Order matters: `cyl` comes after the band and its text so that both curve with the can, while
 * the rim and base follow it and keep their plain metal colours.
 */
const beer = studio(
  `${shadow(122, 208, 42)}
<path d="M90 58H150L156 72V192L149 207H91L84 192V72Z" fill="#12324a"/><path d="M84 104H156V166H84Z" fill="#f0b63c"/><text x="120" y="144" font-size="24" font-weight="700" text-anchor="middle" fill="#12324a" ${font}>精酿</text>
<path d="M90 58H150L156 72V192L149 207H91L84 192V72Z" fill="url(#cyl)"/><path d="M90 58H150L153 66H87Z" fill="#c8ced3"/><path d="M87 198H153L149 207H91Z" fill="#aab2b8"/><ellipse cx="120" cy="57" rx="30" ry="5" fill="#e3e7ea"/><ellipse cx="120" cy="57" rx="9" ry="2" fill="#9aa3aa"/>`,
  '#ebeef0',
)

/**
 * The matrix tilts the baseline but leaves the letters upright. It rises .2 for each .98 across,
 * about the slope of the front face, which climbs 22 over a width of 112.
 */
const paper = studio(
  `${shadow(124, 194, 80, 10)}
<path d="M40 92L150 74L204 92L92 114Z" fill="#fdfdfd"/><path d="M40 92L92 114V192L40 164Z" fill="#d7dde3"/><path d="M92 114L204 92V166L92 192Z" fill="#f4f6f8"/>
<path d="M92 132L204 109V148L92 173Z" fill="#1666c0"/><path d="M40 109L92 132V173L40 146Z" fill="#11509a"/>
<text transform="matrix(.98 -.2 0 1 108 162)" font-size="30" font-weight="700" fill="#fff" ${font}>A4</text><text transform="matrix(.98 -.2 0 1 154 151)" font-size="15" fill="#fff" ${font}>70g</text>`,
  '#eceff2',
)

/**
 * Each cell is 35 wide and set 39 after the last, which leaves gaps of 4; the row runs from 44 to
 * 196. The lettering is turned by -90 degrees and reads upwards.
 */
const battery = studio(
  `${shadow(122, 194, 76, 9)}${[0, 1, 2, 3]
    .map(
      (at) =>
        `<g transform="translate(${44 + at * 39} 0)"><rect x="10" y="56" width="14" height="9" rx="2" fill="#c9ced2"/><rect y="64" width="35" height="130" rx="5" fill="#2a2f35"/><rect y="64" width="35" height="44" rx="5" fill="#d98b2b"/><rect y="64" width="35" height="130" rx="5" fill="url(#cyl)"/><text transform="translate(23 176) rotate(-90)" font-size="15" font-weight="700" fill="#fff" ${font}>AA 1.5V</text></g>`,
    )
    .join('')}`,
  '#eceef0',
)

/**
 * The pages come first, moved by 6 to the right and 4 down, so only a thin strip of them shows
 * beside the cover. One group turns both, which keeps them aligned.
 */
const notebook = studio(
  `${shadow(128, 202, 62, 10)}
<g transform="rotate(-6 120 120)"><rect x="70" y="44" width="108" height="156" rx="6" fill="#e8e2d6"/><rect x="64" y="40" width="108" height="156" rx="7" fill="#a4483c"/><rect x="64" y="40" width="16" height="156" rx="6" fill="#000" opacity=".18"/><rect x="152" y="40" width="6" height="156" fill="#4f1d17"/><rect x="64" y="40" width="108" height="156" rx="7" fill="url(#down)" opacity=".6"/><rect x="94" y="78" width="44" height="22" rx="2" fill="#f4ead6"/></g>`,
  '#f0ecea',
)

/**
 * The red part ends in the same curve as the whole bag, so no pale edge is left below it. The
 * shading is weak, at .35, because it lies over the text as well.
 */
const rice = studio(
  `${shadow(122, 206, 62, 10)}
<path d="M66 56Q120 44 174 56L182 196Q120 212 58 196Z" fill="#f6f1e2"/><path d="M62 120Q120 104 178 120L182 196Q120 212 58 196Z" fill="#c0392b"/><path d="M66 56Q120 44 174 56L174 66Q120 54 66 66Z" fill="#b9aa80"/>
<text x="120" y="104" font-size="27" font-weight="700" text-anchor="middle" fill="#8f2a1f" ${font}>东北大米</text><text x="120" y="168" font-size="34" font-weight="700" text-anchor="middle" fill="#fff" ${font}>5kg</text>
<path d="M66 56Q120 44 174 56L182 196Q120 212 58 196Z" fill="url(#cyl)" opacity=".35"/>`,
  '#f2efe8',
)

/** Shapes in a square of 160. */
const photo = (ground: string, defs: string, shapes: string): Drawing => ({ box: 160, ground, defs, shapes })
/**
 * The counterpart of `shadow` for the square of 160. Its height follows from its width: a radius
 * of 42 gives a height radius of 6.
 */
const shade = (x: number, y: number, rx: number) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${rx / 7}" fill="#1f2a37" opacity=".2" filter="url(#soft)"/>`
/**
 * Fakes a round body with its light left of the middle, at .4. The caller's `id` must match the
 * `url(#…)` in its shapes and be free in every picture the drawing may share.
 */
const round = (id: string, dark: string, mid: string, light: string) =>
  `<linearGradient id="${id}" x1="0" x2="1"><stop offset="0" stop-color="${dark}"/><stop offset=".22" stop-color="${mid}"/><stop offset=".4" stop-color="${light}"/><stop offset=".68" stop-color="${mid}"/><stop offset="1" stop-color="${dark}"/></linearGradient>`
/**
 * Equal `x1` and `x2` make the gradient run straight down, which suits flat faces; `round` runs
 * across.
 */
const fall = (id: string, top: string, bottom: string) =>
  `<linearGradient id="${id}" x1="0" x2="0" y1="0" y2="1"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>`
/**
 * Drawn around the origin, so `x` and `y` place its centre and `s` scales it about that point. It
 * refers to `metal` and `cola`, which the drawing that uses it must define.
 */
const can = (x: number, y: number, s: number) =>
  `<g transform="translate(${x} ${y}) scale(${s})"><path d="M-25 -40l4-8h42l4 8v82l-4 7h-42l-4-7z" fill="url(#metal)"/><rect x="-25" y="-40" width="50" height="82" fill="url(#cola)"/><ellipse cx="0" cy="-48" rx="21" ry="4" fill="#e6eaee" stroke="#b3bac2"/><circle cx="0" cy="0" r="15" fill="#ffd36b"/><path d="M-7 5c5-13 10-13 14-10-1 9-6 13-14 10z" fill="#7d1626"/><rect x="-20" y="26" width="40" height="3" rx="1.5" fill="#ffd36b" opacity=".8"/></g>`

/**
 * The can reaches 49 below its centre, so at scale 1.1 it ends at 86 + 53.9, about 140, just above
 * the shadow's centre at 142.
 */
const cola = photo(
  '#f3ebe9',
  round('metal', '#9aa3ad', '#d5dae0', '#ffffff') + round('cola', '#6d1120', '#a81d33', '#d6485d'),
  shade(80, 142, 36) + can(80, 86, 1.1),
)

/**
 * The side's lower edge climbs from 142 to 138, and the blue band on it ends along the same slope.
 * The front uses gradients, the side flat darker tones, which sets the two faces apart.
 */
const milk = photo(
  '#e9eef6',
  fall('m', '#ffffff', '#e7edf6') + fall('mb', '#3f7be0', '#2358bb'),
  shade(82, 143, 40) +
    '<path d="M46 52l14-24h42l14 24z" fill="#dfe7f3"/><path d="M58 20h46v10h-46z" fill="#c9d5e8"/><path d="M46 52h54v90h-54z" fill="url(#m)"/><path d="M100 52h16v86l-16 4z" fill="#ccd6e6"/><path d="M46 100c14-12 24-10 33-4s15 4 21-2v48h-54z" fill="url(#mb)"/><path d="M100 94l16-6v50l-16 4z" fill="#1d4a9f"/><path d="M73 60c8 11 12 16 12 22a12 12 0 0 1-24 0c0-6 4-11 12-22z" fill="#3f7be0"/><path d="M67 84a6 6 0 0 0 5 5" stroke="#fff" stroke-width="2" fill="none" stroke-linecap="round"/>',
)

/**
 * The earbuds mirror each other around x 80: their tops start at 56 and 104, 24 to either side.
 * Being one path, they share a single run of the gradient from top to bottom.
 */
const earphones = photo(
  '#e9ecf0',
  fall('e', '#ffffff', '#d9dfe6'),
  shade(80, 128, 46) +
    '<rect x="34" y="66" width="92" height="60" rx="26" fill="url(#e)" stroke="#cfd6de"/><path d="M34 92h92" stroke="#c4ccd5"/><circle cx="80" cy="106" r="2.500" fill="#23a86b"/><path d="M56 28c12 0 16 10 14 18l-4 24c-1 6-9 5-9-1l1-19c-10 0-14-6-14-12s5-10 12-10zM104 28c-12 0-16 10-14 18l4 24c1 6 9 5 9-1l-1-19c10 0 14-6 14-12s-5-10-12-10z" fill="url(#e)" stroke="#cfd6de"/>',
)

/**
 * Cap and label both use `ol`, but a gradient is measured on each shape's own box. The highlight
 * falls near 76 on the narrow cap and near 72 on the wide label.
 */
const oil = photo(
  '#f5efdf',
  round('o', '#d98a12', '#f6b93b', '#ffe08f') + round('ol', '#a92318', '#d23a2b', '#ef6a58'),
  shade(80, 143, 42) +
    '<path d="M66 34h26v10c0 8 26 10 26 30v58c0 7-4 10-10 10h-56c-6 0-10-3-10-10v-58c0-20 24-22 24-30z" fill="url(#o)"/><path d="M98 54c10 4 12 10 12 20h-16z" fill="#f3efe4" opacity=".75"/><rect x="62" y="20" width="34" height="16" rx="3" fill="url(#ol)"/><rect x="42" y="80" width="76" height="42" fill="url(#ol)"/><circle cx="80" cy="101" r="14" fill="#ffe9b8"/><path d="M74 107c-4-8 2-15 8-15s8 6 5 10 1 8-3 9-8 1-10-4z" fill="#c98d3a"/>',
)

/**
 * The ribbon spans 72 to 88 and the bow is mirrored around 80, the middle of the box. Both come
 * after the lid, and the knot comes last to hide where the loops meet.
 */
const gift = photo(
  '#f6ebe6',
  fall('g', '#c8342b', '#98201b') + fall('gg', '#f3d28a', '#d2a04a'),
  shade(80, 136, 54) +
    '<path d="M30 60h100v74h-100z" fill="url(#g)"/><path d="M24 46h112v20h-112z" fill="#da463b"/><path d="M72 46h16v88h-16z" fill="url(#gg)"/><path d="M80 46c-10-22-34-20-32-8 1 8 18 10 32 8zM80 46c10-22 34-20 32-8-1 8-18 10-32 8z" fill="#f3d28a" stroke="#c99640"/><circle cx="80" cy="45" r="5" fill="#d2a04a"/>',
)

/**
 * The outline keeps one light grey for all colours, so that the white shirt stands out from the
 * light ground. All shirts use the gradient id `s`, so only shirts of one colour may share a
 * picture.
 */
const shirt = (light: string, dark: string) =>
  photo(
    '#eceef1',
    fall('s', light, dark),
    shade(80, 138, 40) +
      '<path d="M58 30c7 9 37 9 44 0l30 16-12 30-14-6c2 24 2 44 0 66-17 3-35 3-52 0-2-22-2-42 0-66l-14 6-12-30z" fill="url(#s)" stroke="#cdd4dc" stroke-width="1.500"/><path d="M58 30c7 13 37 13 44 0" stroke="#b9c2cc" stroke-width="3" fill="none"/><path d="M54 70l2 30M106 70l-2 30" stroke="#cdd4dc" fill="none"/>',
  )

/**
 * `x` is the middle of the text and `y` its baseline, not its centre. The text goes in unescaped,
 * so it must not contain markup characters.
 */
const label = (text: string, x: number, y: number, size: number, colour = '#fff') =>
  `<text x="${x}" y="${y}" font-size="${size}" font-weight="700" text-anchor="middle" fill="${colour}" ${font}>${text}</text>`

/** A crimped bag of snacks. */
const bag = (colour: string, text: string, size = 32) => {
  // Kept in one place because colour and shading must cover the same outline.
  const shape = 'M72 48H168L172 62Q180 128 174 196L176 206H64L66 196Q60 128 68 62Z'
  // Setting the baseline .36 of the size below 122 centres the text in the oval: size 32 puts it
  // at 133.5, size 25 at 131. Three characters need the smaller size: at 25 they take about 75 of
  // the oval's 84, at 32 they would take 96.
  return studio(
    `${shadow(121, 208, 60)}<path d="${shape}" fill="${colour}"/><path d="M72 48H168L172 62H68ZM66 194H174L176 206H64Z" fill="#000" opacity=".16"/>
<ellipse cx="120" cy="122" rx="42" ry="34" fill="#fff" opacity=".93"/>${label(text, 120, 122 + size * 0.36, size, colour)}
<path d="M84 178Q120 166 156 178" stroke="#fff" stroke-width="5" stroke-linecap="round" fill="none" opacity=".6"/><path d="${shape}" fill="url(#cyl)" opacity=".45"/>`,
    '#f1efec',
  )
}

/** A tall bottle: what is in it, its cap and its label. */
const flask = (colour: string, cap: string, text: string) => {
  // Used for the liquid and again for the shading, as with the bag.
  const shape = 'M108 54V74Q86 84 86 112V194Q86 207 99 207H141Q154 207 154 194V112Q154 84 132 74V54Z'
  // The cap's colour is also the label's text colour, so it must be dark enough to read on cream.
  // The cap ends at 55 and the neck starts at 54; that overlap closes the joint.
  return studio(
    `${shadow(122, 208, 44)}<path d="${shape}" fill="${colour}"/><rect x="86" y="122" width="68" height="54" fill="#fffaf0"/>${label(text, 120, 158, 25, cap)}
<path d="${shape}" fill="url(#cyl)" opacity=".7"/><rect x="104" y="32" width="32" height="23" rx="4" fill="${cap}"/><rect x="104" y="32" width="32" height="23" rx="4" fill="url(#cyl)" opacity=".7"/>`,
    '#f0eeea',
  )
}

/** A flat carton, seen from its front. */
const carton = (colour: string, text: string) =>
  studio(
    `${shadow(122, 178, 86, 10)}<path d="M34 92L50 74H206L190 92Z" fill="${colour}"/><path d="M34 92L50 74H206L190 92Z" fill="#fff" opacity=".35"/><path d="M190 92L206 74V156L190 176Z" fill="${colour}"/><path d="M190 92L206 74V156L190 176Z" fill="#000" opacity=".22"/>
<rect x="34" y="92" width="156" height="84" fill="${colour}"/><rect x="34" y="152" width="156" height="24" fill="#fff" opacity=".88"/>${label(text, 112, 138, 34)}<rect x="34" y="92" width="156" height="84" fill="url(#down)" opacity=".5"/>`,
  )

/**
 * The blue band narrows with the cup: its left edge goes from 75 at the top to 81 at the bottom,
 * following the wall. The lid is painted after the shading and stays clean white-grey.
 */
const yoghurt = studio(
  `${shadow(121, 204, 50)}<path d="M72 78H170L158 204H84Z" fill="#f8f7f2"/><path d="M75 112H167L161 176H81Z" fill="#3f7be0"/>${label('酸奶', 121, 155, 30)}<path d="M72 78H170L158 204H84Z" fill="url(#cyl)" opacity=".5"/>
<rect x="66" y="66" width="110" height="14" rx="6" fill="#dfe6ef"/><path d="M70 66Q121 54 172 66Z" fill="#c9d3df"/>`,
)

/**
 * Each pen turns about a point by its tip, so the tips stay 32 apart while the tops spread; 9
 * degrees moves an outer top by about 25. `Number` is needed because the mixed rows type `x` as a
 * string or a number.
 */
const pens = studio(
  `${shadow(122, 204, 58, 8)}${[
    [88, -9, '#1f2328'],
    [120, 0, '#1f5fb8'],
    [152, 9, '#c0392b'],
  ]
    .map(
      ([x, turn, colour]) =>
        `<g transform="rotate(${turn} ${x} 200)"><rect x="${Number(x) - 8}" y="52" width="16" height="128" rx="5" fill="${colour}"/><rect x="${Number(x) - 8}" y="52" width="16" height="128" rx="5" fill="url(#cyl)" opacity=".8"/><rect x="${Number(x) - 4}" y="38" width="8" height="15" rx="3" fill="#aab2b8"/><path d="M${Number(x) - 8} 179H${Number(x) + 8}L${x} 202Z" fill="#d6dadd"/></g>`,
    )
    .join('')}`,
)

/**
 * The plate spans 104 to 160, so the label is centred on 132. Its text takes the blue of the
 * spine, as the default white would vanish on the plate.
 */
const folder = studio(
  `${shadow(124, 202, 66, 10)}<rect x="64" y="42" width="116" height="158" rx="6" fill="#2b5fa8"/><rect x="64" y="42" width="22" height="158" rx="6" fill="#1d4580"/><rect x="104" y="70" width="56" height="34" rx="3" fill="#fff" opacity=".92"/>${label('A4', 132, 94, 19, '#1d4580')}<circle cx="75" cy="172" r="6" fill="#c9d3df"/><rect x="64" y="42" width="116" height="158" rx="6" fill="url(#down)" opacity=".5"/>`,
)

/**
 * The same line is stroked twice, 13 wide in grey and 8 wide in white, which leaves a grey edge of
 * 2.5 on either side. Both plugs are centred on the line's ends, at x 62 and 160, and cover them.
 */
const cable = studio(
  `${shadow(122, 188, 66, 9)}<g fill="none" stroke-linecap="round"><path d="M62 84C62 40 178 40 178 104S84 168 84 120S160 84 160 130V158" stroke="#c5ccd3" stroke-width="13"/><path d="M62 84C62 40 178 40 178 104S84 168 84 120S160 84 160 130V158" stroke="#fff" stroke-width="8"/></g>
<rect x="50" y="84" width="24" height="40" rx="5" fill="#f4f6f8" stroke="#cdd4dc"/><rect x="55" y="124" width="14" height="20" fill="#aab2b8"/><rect x="148" y="154" width="24" height="34" rx="5" fill="#f4f6f8" stroke="#cdd4dc"/><rect x="153" y="188" width="14" height="11" rx="3" fill="#aab2b8"/>`,
)

/**
 * Lights and lettering follow the shading and keep their full colour, so the lights seem to glow.
 * The label sits at 121, the middle of the case.
 */
const charger = studio(
  `${shadow(122, 204, 52, 9)}<rect x="78" y="44" width="86" height="158" rx="16" fill="#2c323a"/><rect x="78" y="44" width="86" height="158" rx="16" fill="url(#cyl)" opacity=".6"/><g fill="#3fe0b0"><circle cx="106" cy="66" r="3.500"/><circle cx="117" cy="66" r="3.500"/><circle cx="128" cy="66" r="3.500"/></g>${label('10000', 121, 134, 19, '#9aa5b1')}<rect x="110" y="196" width="22" height="5" rx="2" fill="#0e1115"/>`,
)

/**
 * The handle comes first so that the body hides its ends. The rim and the drink come after the
 * shading; their ellipses share the body's middle at 114, and the rim's radius of 52 is half of
 * the body's width.
 */
const mug = studio(
  `${shadow(116, 196, 60, 10)}<path d="M160 96Q204 92 202 130T158 166" fill="none" stroke="#e8e2d6" stroke-width="15"/><rect x="62" y="72" width="104" height="124" rx="14" fill="#f7f2e8"/><path d="M62 118H166V150H62Z" fill="#c8553d"/>${label('限量', 114, 143, 24)}<rect x="62" y="72" width="104" height="124" rx="14" fill="url(#cyl)" opacity=".45"/><ellipse cx="114" cy="74" rx="52" ry="9" fill="#fffdf8"/><ellipse cx="114" cy="75" rx="44" ry="6" fill="#6b4a34"/>`,
)

/** By the name of the goods; what is missing has no picture, as happens in shops. */
export const goodsPictures: Record<string, Drawing> = {
  天然矿泉水: water,
  茉莉花茶: flask('#d8b04c', '#4f7f35', '花茶'),
  鲜榨橙汁: juice,
  经典可乐: cola,
  无糖苏打水: flask('#d5efee', '#188a84', '苏打'),
  纯牛奶: milk,
  原味酸奶: yoghurt,
  苏打饼干: bag('#d08a2a', '饼干'),
  海苔脆: bag('#2f6b3c', '海苔'),
  坚果礼盒: gift,
  手切薯片: bag('#d9a520', '薯片'),
  手撕牛肉干: bag('#8a2f22', '牛肉干', 25),
  散装话梅: bag('#7d4a6b', '话梅'),
  原木抽纸: tissue,
  深层洁净洗衣液: detergent,
  纯棉毛巾: towel('#e9b9ad', '#f4efe6', '#9fb4c4'),
  加厚保鲜袋: carton('#2f8fc4', '保鲜袋'),
  五号电池: battery,
  竹炭牙膏: carton('#2f4a45', '牙膏'),
  A4复印纸: paper,
  按动中性笔: pens,
  硬面笔记本: notebook,
  双强力文件夹: folder,
  纯棉圆领T恤: shirt('#ffffff', '#dfe4ea'),
  无线鼠标: mouse,
  蓝牙耳机: earphones,
  快充数据线: cable,
  移动电源: charger,
  五年陈黄酒: flask('#7a3b1d', '#a93226', '黄酒'),
  精酿啤酒: beer,
  东北大米: rice,
  压榨花生油: oil,
  手工挂面: bag('#b98d4a', '挂面'),
  酿造酱油: flask('#3a1d12', '#b5302a', '酱油'),
  限量马克杯: mug,
  保温杯: thermos,
  零食大礼包: gift,
  抽纸: tissue,
  降噪耳机: earphones,
  长粒米: rice,
  泉水: water,
}

/** Colours and tastes that look different. */
export const variantPictures: Record<string, Record<string, Drawing>> = {
  手切薯片: {
    原味: bag('#d9a520', '原味'),
    香辣: bag('#b8321f', '香辣'),
    海苔: bag('#3b7a45', '海苔'),
  },
  纯棉毛巾: {
    红色: towel('#e08f86', '#d97f76', '#cf7068'),
    蓝色: towel('#a9bfd0', '#98b0c3', '#87a1b6'),
    黑色: towel('#4a5057', '#3e444a', '#33383d'),
  },
  纯棉圆领T恤: {
    红色: shirt('#e0675c', '#c04a40'),
    蓝色: shirt('#5d8ec4', '#3f6fa6'),
    黑色: shirt('#4a5057', '#2b3036'),
  },
}
