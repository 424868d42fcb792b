/** What phones lack that get no updates any more: iPhones before iOS 16, and Android before Chrome 110. */
const ofLists = {
  at(this: unknown[], place: number) {
    return this[place < 0 ? this.length + place : place]
  },
  findLast(this: unknown[], isMeant: (one: unknown) => boolean) {
    return this[this.findLastIndex(isMeant)]
  },
  findLastIndex(this: unknown[], isMeant: (one: unknown) => boolean) {
    let place = this.length - 1
    while (place >= 0 && !isMeant(this[place])) place -= 1
    return place
  },
  toReversed(this: unknown[]) {
    return [...this].reverse()
  },
  toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
    return [...this].sort(compare)
  },
  toSpliced(this: unknown[], ...change: Parameters<unknown[]['splice']>) {
    const copy = [...this]
    copy.splice(...change)
    return copy
  },
  with(this: unknown[], place: number, value: unknown) {
    const copy = [...this]
    copy[place] = value
    return copy
  },
}

for (const [name, value] of Object.entries(ofLists)) {
  // oxlint-disable-next-line no-extend-native
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value })
}

Object.hasOwn ??= (record, name) => Object.prototype.hasOwnProperty.call(record, name)

// Thrown by itself, an error reaches whoever listens for errors, and stops nothing else.
globalThis.reportError ??= (error) =>
  void setTimeout(() => {
    throw error
  })

// What it keeps from being tapped, base.css does.
if (!('inert' in HTMLElement.prototype)) {
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    get(this: HTMLElement) {
      return this.hasAttribute('inert')
    },
    set(this: HTMLElement, isInert: boolean) {
      this.toggleAttribute('inert', isInert)
    },
  })
}
