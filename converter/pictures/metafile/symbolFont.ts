import { findReplacement, type GlyphReplacement } from '#pravik/common/fonts/selection/replacements.ts';

/** The characters of the font Symbol from 0x20 on, and those from 0xA0 on. */
const low = [
  ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾',
  'αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼',
].join('');
const high = [
  '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊⟨®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪',
  '\uf8ff⟩∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭',
].join('');

/** What the codes of other symbol fonts show, by the names of the fonts. */
const known = new Map<string, GlyphReplacement | undefined>();

function charactersOf(fontName: string): GlyphReplacement | undefined {
  if (!known.has(fontName)) known.set(fontName, findReplacement(fontName)?.map);
  return known.get(fontName);
}

/**
 * Text in a symbol font, as other fonts know it. Characters without a place in Unicode stay by their number, in the range
 * where such fonts keep them.
 */
export function symbolToUnicode(fontName: string, text: string): string {
  const isSymbol = /^symbol$/i.test(fontName);
  const others = isSymbol ? undefined : charactersOf(fontName);
  return Array.from(text, (letter) => {
    const code = letter.charCodeAt(0);
    const byte = code >= 0xf000 && code < 0xf100 ? code - 0xf000 : code;
    if (byte < 0x20 || byte > 0xff) return letter;
    if (!isSymbol) return String.fromCodePoint(others?.get(byte) ?? 0xf000 + byte);
    return (byte < 0x7f ? low[byte - 0x20] : byte >= 0xa0 ? high[byte - 0xa0] : undefined) ?? letter;
  }).join('');
}
