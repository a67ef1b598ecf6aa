import { numbering_presentationnumfrmt_Char } from '#pravik/common/base/codes/bullets.ts';
import { createBullet } from '#pravik/common/format/bullets/createBullet.ts';

/** What stands in the list of bullets: a kind of them, or a way to another one. */
export const _BulletTypes = { none: 0, symbol: 1, image: 2, newSymbol: 3, newImage: 4 } as const;

export type BulletRecord = {
  readonly value: number;
  readonly displayValue: string;
  /** Of symbols. */
  readonly symbol?: string;
  readonly font?: string;
};

const signs = ['•', '○', '▪', '❖', '➢', '✓', '◊', '–'];

/** The symbols that are offered, each in a font that has it. */
export const bulletSymbols = (): { symbol: string; font: string }[] =>
  signs.map((symbol, index) => ({
    symbol,
    font: createBullet(numbering_presentationnumfrmt_Char, symbol, index ? null : 'Arial').kwe_getFont(),
  }));
