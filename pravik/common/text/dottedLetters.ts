const [plainI, capitalI, dottedCapital, dotless] = [0x69, 0x49, 0x130, 0x131];

/** Turkish and Azerbaijani tell an i with a dot from one without: the low bits of their numbers. */
const languages = [0x1f, 0x2c];

/** The other case of a letter as a language writes it, given that of all others. */
export function withOwnDot(code: number, changed: number, language: number | null | undefined): number {
  if (code === changed || !language || !languages.includes(language & 0x3ff)) return changed;
  if (code === plainI) return dottedCapital;
  return code === capitalI ? dotless : changed;
}
