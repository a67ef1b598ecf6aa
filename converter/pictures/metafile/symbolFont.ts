/** The characters of the font Symbol from 0x20 on, and those from 0xA0 on. */
const low = [
  ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾',
  'αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼',
].join('');
const high = [
  '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊⟨®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪',
  '\uf8ff⟩∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭',
].join('');

/**
 * Text in a symbol font, as other fonts know it. Symbol's own characters all have a place in Unicode; those of other
 * symbol fonts stay by their number, in the range where such fonts keep them.
 */
export function symbolToUnicode(fontName: string, text: string): string {
  const isSymbol = /^symbol$/i.test(fontName);
  return Array.from(text, (letter) => {
    const code = letter.charCodeAt(0);
    const byte = code >= 0xf000 && code < 0xf100 ? code - 0xf000 : code;
    if (byte < 0x20 || byte > 0xff) return letter;
    if (!isSymbol) return String.fromCharCode(0xf000 + byte);
    return (byte < 0x7f ? low[byte - 0x20] : byte >= 0xa0 ? high[byte - 0xa0] : undefined) ?? letter;
  }).join('');
}
