/**
 * Reads UTF-8 as old font lists have it: sequences of up to six bytes, whose later bytes are not checked. Bytes past the
 * end count as 0.
 */
export function GetUTF16_fromUTF8(bytes: ArrayLike<number>, start = 0, count = bytes.length - start): string {
  const end = start + count;
  let text = '';
  for (let at = start; at < end; ) {
    const lead = bytes[at++] ?? 0;
    if (lead < 0x80) {
      text += String.fromCharCode(lead);
      continue;
    }
    let following = 1;
    while (following < 5 && lead & (0x40 >> following)) following++;
    let value = lead & (0x3f >> following);
    for (let i = 0; i < following; i++, at++) value = value * 64 + ((at < end ? (bytes[at] ?? 0) : 0) & 0x3f);
    text += value > 0x10ffff ? '\ufffd' : String.fromCodePoint(value);
  }
  return text;
}
