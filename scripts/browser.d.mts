/** The file of a Chromium; ends the program where there is none. */
export function findChromium(): string
