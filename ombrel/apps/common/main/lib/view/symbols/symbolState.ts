import { g_fontApplication } from '#pravik/common/base/globals.ts';
import type { CFontSelect } from '#pravik/common/fonts/selection/CFontSelect.ts';
import { findReplacement } from '#pravik/common/fonts/selection/replacements.ts';
import { familyOf } from '../../component/fontFaces.ts';
import { localStorage } from '../../core/localStorage.ts';

export interface RecentSymbol {
  readonly symbol: number;
  readonly font?: string | undefined;
}

/** A font of the dialog: one face of a family, and the name that documents have for it. */
export interface SymbolFont {
  readonly face: CFontSelect;
  readonly displayValue: string;
  readonly value: number;
}

const nMaxRecent = 36;
const recentKey = (): string => `${localStorage.getPrefix()}settings-recent-symbols`;

/** The plainer face of a family is shown. */
const decorations = ({ m_bBold, m_bItalic }: CFontSelect): number => 2 * Number(m_bBold) + Number(m_bItalic);

/** Fonts that are made for equations, and so have most signs. */
const mathFonts = ['Cambria Math', 'Asana-Math'];
/** What the engine draws its own marks with. */
const ownFont = 'KWEW3';

const isRecent = (entry: unknown): entry is RecentSymbol => {
  const { symbol, font } = (entry ?? {}) as Partial<Record<keyof RecentSymbol, unknown>>;
  const isCode = Number.isInteger(symbol) && (symbol as number) >= 0 && (symbol as number) <= 0x10_ffff;
  return isCode && (font === undefined || typeof font === 'string');
};

/** What all openings of the dialog in a page have in common. */
export const symbolState = {
  fonts: [] as SymbolFont[],
  nCurrentFont: 0,
  nCurrentSymbol: 0x20,
  recents: null as RecentSymbol[] | null,

  /** Takes the installed fonts, and begins with one of them if it is there. */
  initFonts(faces: readonly CFontSelect[], sInitFont: string): void {
    const families = new Map<string, CFontSelect>();
    for (const face of faces) {
      const name = face.m_names?.[0] ?? face.m_wsFontName;
      const kept = families.get(name);
      if (!kept || decorations(face) < decorations(kept)) families.set(name, face);
    }
    families.delete(ownFont);
    // Text in a font that is not at hand gets its symbols in that font, too: they look as in the one that serves it.
    if (sInitFont && !families.has(sInitFont) && !findReplacement(sInitFont)) {
      const serving = g_fontApplication.GetFamily(sInitFont).Name;
      const face = [...families.values()].find(({ m_wsFontName }) => m_wsFontName === serving);
      if (face) families.set(sInitFont, face);
    }
    const byName = (one: string, other: string): number => {
      const [first, second] = [one.toLowerCase(), other.toLowerCase()];
      return first < second ? -1 : Number(first > second);
    };
    this.fonts = [...families.entries()]
      .sort(([one], [other]) => byName(one, other))
      .map(([displayValue, face], value) => ({ face, displayValue, value }));
    const first = [sInitFont, ...mathFonts].find((name) => families.has(name));
    const found = this.fonts.findIndex(({ displayValue }) => displayValue === first);
    this.nCurrentFont = Math.max(0, found < 0 ? Math.min(this.nCurrentFont, this.fonts.length - 1) : found);
  },

  get font(): SymbolFont | undefined {
    return this.fonts[this.nCurrentFont];
  },

  /** The family by which the page draws a font. */
  familyOf(name: string): string {
    return familyOf(this.fonts.find(({ displayValue }) => displayValue === name)?.face.m_wsFontName ?? name);
  },

  get aRecents(): readonly RecentSymbol[] {
    this.recents ??= this.loadRecent();
    return this.recents;
  },

  loadRecent(): RecentSymbol[] {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(recentKey()) ?? '[]');
      return Array.isArray(stored) ? stored.filter(isRecent).slice(0, nMaxRecent) : [];
    } catch {
      return [];
    }
  },

  /** Puts a symbol in front of the others. */
  checkRecent(symbol: number, font?: string): void {
    const others = this.aRecents.filter((entry) => entry.symbol !== symbol || entry.font !== font);
    this.recents = [{ symbol, font }, ...others].slice(0, nMaxRecent);
    localStorage.setItem(recentKey(), JSON.stringify(this.recents));
  },
};
