/** As large as drawn, or as large as its room allows (both in rem): millions are never cut. */
export const fitFigure = (text: string, size: number, room: number) => ({
  // Digits are a good half as wide as high, commas and points half of that.
  fontSize: `${Math.min(size, room / (0.57 * text.length - 0.28 * (text.match(/[,.]/g)?.length ?? 0))).toFixed(2)}rem`,
})
