import type { CTextPr } from '../properties/CTextPr.ts';

interface Entry {
  textPr: CTextPr;
  users: number;
}

const keyOf = ({ FontSize, Bold, Italic, Underline, RFonts, RStyle, Color }: CTextPr): string =>
  `${RFonts.Ascii?.Name}|${FontSize}|${Bold}|${Italic}|${Underline}|${RStyle}|${Color?.r},${Color?.g},${Color?.b}`;

/** Compiled formatting of all runs: runs that look alike, and most do, share one record. Nobody changes it. */
export class TextPrCache {
  private readonly entries = new Map<string, Entry[]>();
  private readonly known = new WeakMap<CTextPr, [key: string, entry: Entry]>();

  /** Gives the record to keep for this formatting. */
  add(textPr: CTextPr): CTextPr {
    const key = keyOf(textPr);
    const alike = this.entries.get(key) ?? [];
    if (alike.length === 0) this.entries.set(key, alike);
    let entry = alike.find((one) => one.textPr.Is_Equal(textPr));
    if (!entry) {
      entry = { textPr, users: 0 };
      alike.push(entry);
      this.known.set(textPr, [key, entry]);
    }
    entry.users++;
    return entry.textPr;
  }

  /** A record that `add` gave is not used any more. */
  remove(textPr: CTextPr): void {
    const known = this.known.get(textPr);
    if (!known) return;
    const [key, entry] = known;
    if (--entry.users > 0) return;
    const alike = this.entries.get(key)!;
    alike.splice(alike.indexOf(entry), 1);
    if (alike.length === 0) this.entries.delete(key);
    this.known.delete(textPr);
  }
}

export const g_textPrCache = new TextPrCache();
