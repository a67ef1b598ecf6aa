// A mask is a pattern of signs: `9` stands for a digit, `a` for a letter, `*` for either. A sign behind a backslash, and
// any other, stands for itself.

interface MaskSign {
  readonly sign: string;
  /** What may stand there; without it only the sign itself. */
  readonly kind: RegExp | undefined;
}

const kinds: Readonly<Record<string, RegExp>> = {
  '9': /^\p{Nd}$/u,
  a: /^\p{L}$/u,
  '*': /^[\p{L}\p{Nd}]$/u,
};

function signsOf(mask: string): MaskSign[] {
  const signs: MaskSign[] = [];
  let isEscaped = false;
  for (const sign of mask) {
    if (sign === '\\' && !isEscaped) {
      isEscaped = true;
      continue;
    }
    signs.push({ sign, kind: isEscaped ? undefined : kinds[sign] });
    isEscaped = false;
  }
  return signs;
}

export interface MaskedText {
  /** The text with the mask's own signs where they were left out. */
  readonly text: string;
  /** Every place of the mask is filled. */
  readonly isWhole: boolean;
}

/** Lays a text into a mask, from the beginning on; null for one that will never fit. */
export function layIntoMask(mask: string, text: string): MaskedText | null {
  if (!mask) return { text, isWhole: true };
  const letters = [...text];
  let laid = '';
  let at = 0;
  for (const { sign, kind } of signsOf(mask)) {
    const letter = letters[at];
    const isOwn = !kind && letter === sign;
    if (kind && letter === undefined) return { text: laid, isWhole: false };
    if (kind && !kind.test(letter!)) return null;
    laid += kind ? letter : sign;
    if (kind || isOwn) at++;
  }
  return at === letters.length ? { text: laid, isWhole: true } : null;
}
