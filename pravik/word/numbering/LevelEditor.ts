import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';

export const levelCount = 9;

export const isListLevel = (index: unknown): index is number =>
  typeof index === 'number' && index >= 0 && index < levelCount;

/** Makes the level that takes the place of another. What it is given is a copy that it may change and return. */
export type LevelEdit = (level: CNumberingLvl) => CNumberingLvl;

const change =
  (edit: (level: CNumberingLvl) => void): LevelEdit =>
  (level) => {
    edit(level);
    return level;
  };

/** What a list and its definition have in common: the commands that change a level. */
export abstract class LevelEditor {
  /** Puts an edited copy of a level in its place. With `isNewStart` the list has no first number of its own any more. */
  abstract EditLvl(index: number, edit: LevelEdit, isNewStart?: boolean): void;

  /** One of `c_oKweNumberingLevel`; for bullets with their text and formatting. */
  SetLvlByType(index: number, kind: number, text?: string | null, textPr?: CTextPr | null): void {
    this.EditLvl(index, () => {
      const level = new CNumberingLvl();
      level.SetByType(kind, index, text, textPr);
      return level;
    });
  }

  SetLvlByFormat(index: number, format: number, text: string, jc?: number): void {
    this.EditLvl(index, () => {
      const level = new CNumberingLvl();
      level.SetByFormat(index, format, text, jc);
      return level;
    });
  }

  SetLvlRestart(index: number, isRestart: boolean): void {
    this.EditLvl(
      index,
      change((level) => {
        level.Restart = isRestart ? -1 : 0;
      }),
    );
  }

  SetLvlStart(index: number, start: number): void {
    const edit = change((level) => {
      level.Start = start;
    });
    this.EditLvl(index, edit, true);
  }

  SetLvlSuff(index: number, suff: number): void {
    this.EditLvl(
      index,
      change((level) => {
        level.Suff = suff;
      }),
    );
  }

  SetLvlPStyle(index: number, styleId: string | null | undefined): void {
    this.EditLvl(
      index,
      change((level) => level.SetPStyle(styleId)),
    );
  }

  ApplyTextPr(index: number, textPr: CTextPr): void {
    this.EditLvl(
      index,
      change((level) => level.TextPr.Merge(textPr)),
    );
  }

  SetTextPr(index: number, textPr: CTextPr): void {
    this.EditLvl(
      index,
      change((level) => level.SetTextPr(textPr)),
    );
  }

  SetParaPr(index: number, paraPr: CParaPr): void {
    this.EditLvl(
      index,
      change((level) => level.SetParaPr(paraPr)),
    );
  }
}
