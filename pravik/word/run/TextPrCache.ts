import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';

interface Entry {
  textPr: CTextPr;
  users: number;
}

type ByLook = Map<number, Entry[]>;

/** What tells most formatting of one font apart, as one number. */
const lookOf = ({ FontSize, Bold, Italic, Underline, Color }: CTextPr): number => {
  const style = (Bold ? 1 : 0) + (Italic ? 2 : 0) + (Underline ? 4 : 0);
  const color = Color ? (Color.r << 16) + (Color.g << 8) + Color.b : 0;
  return ((FontSize ?? 0) * 8 + style) * 2 ** 24 + color;
};

/** Compiled formatting of all runs: runs that look alike, and most do, share one record. Nobody changes it. */
export class TextPrCache {
  private readonly fonts = new Map<string | undefined, ByLook>();
  private readonly known = new WeakMap<CTextPr, Entry>();

  /** Gives the record to keep for this formatting. */
  add(textPr: CTextPr): CTextPr {
    const alike = this.entriesLike(textPr);
    let entry = alike.find((one) => one.textPr.Is_Equal(textPr));
    if (!entry) {
      entry = { textPr, users: 0 };
      alike.push(entry);
      this.known.set(textPr, entry);
    }
    entry.users++;
    return entry.textPr;
  }

  /** A record that `add` gave is not used any more. */
  remove(textPr: CTextPr): void {
    const entry = this.known.get(textPr);
    if (!entry || --entry.users > 0) return;
    const alike = this.entriesLike(textPr);
    alike.splice(alike.indexOf(entry), 1);
    if (alike.length === 0) this.fonts.get(textPr.RFonts.Ascii?.Name)!.delete(lookOf(textPr));
    this.known.delete(textPr);
  }

  private entriesLike(textPr: CTextPr): Entry[] {
    const name = textPr.RFonts.Ascii?.Name;
    const looks: ByLook = this.fonts.get(name) ?? new Map();
    if (looks.size === 0) this.fonts.set(name, looks);
    const look = lookOf(textPr);
    const alike = looks.get(look) ?? [];
    if (alike.length === 0) looks.set(look, alike);
    return alike;
  }
}

export const g_textPrCache = new TextPrCache();
