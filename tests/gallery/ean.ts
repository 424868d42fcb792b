/** Runs in the page: from now on the camera sees this EAN-13, printed a little askew. */
export function showBarcode(code: string) {
  const odd = [
    '0001101',
    '0011001',
    '0010011',
    '0111101',
    '0100011',
    '0110001',
    '0101111',
    '0111011',
    '0110111',
    '0001011',
  ]
  const invert = (bars: string) => bars.replace(/./g, (bar) => (bar === '1' ? '0' : '1'))
  // The even pattern is the odd one inverted and reversed: 0001101 turns into 1110010 and then
  // into 0100111.
  const even = odd.map((bars) => [...invert(bars)].toReversed().join(''))
  const parities = [
    'OOOOOO',
    'OOEOEE',
    'OOEEOE',
    'OOEEEO',
    'OEOOEE',
    'OEEOOE',
    'OEEEOO',
    'OEOEOE',
    'OEOEEO',
    'OEEOEO',
  ]
  // The first digit gets no bars of its own. It selects the row of `parities`, which says for the
  // six digits after it whether the odd or the even pattern is used.
  const [first = 0, ...digits] = [...code].map(Number)
  const left = digits.slice(0, 6).map((digit, at) => (parities[first]![at] === 'O' ? odd : even)[digit])
  const right = digits.slice(6).map((digit) => invert(odd[digit]!))
  // 3 + 42 + 5 + 42 + 3 gives 95 modules. At 4 pixels each they take 380, which leaves a white
  // margin of 40 on both sides of the card.
  const bars = ['101', ...left, '01010', ...right, '101'].join('')

  const canvas = document.createElement('canvas')
  canvas.width = 1280
  canvas.height = 720
  const context = canvas.getContext('2d')!
  function draw() {
    context.resetTransform()
    context.fillStyle = '#cfd2d6'
    context.fillRect(0, 0, 1280, 720)
    context.translate(420, 240)
    context.rotate(0.06)
    context.fillStyle = '#ffffff'
    context.fillRect(-40, -20, 460, 260)
    context.fillStyle = '#111111'
    for (const [at, bar] of [...bars].entries()) if (bar === '1') context.fillRect(at * 4, 0, 4, 200)
  }
  draw()
  // A canvas stream gets new frames when the canvas is painted, so the same picture is drawn again
  // and again.
  setInterval(draw, 50)
  const camera = canvas.captureStream(20)
  Object.assign(window, { camera })
  navigator.mediaDevices.getUserMedia = () => Promise.resolve(camera)
}
