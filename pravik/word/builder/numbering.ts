/*
 * Lets scripts choose how the levels of a list are marked. A list wrapper hands out level
 * wrappers, and both refer to the same `CNum`, so a change made through a level is a change of the
 * list itself. The two setters of a level translate a script's words into codes by the tables here
 * and leave the work to `CNum`.
 */
import { c_oKweNumberingFormat, c_oKweNumberingLevel } from '../../common/base/codes/numberingFormats.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { oneOf, text, whole } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CNum } from '../numbering/CNum.ts';
import { levelCount } from '../numbering/LevelEditor.ts';

/** One level of a list. */
export class ApiNumberingLevel extends Wrapper {
  /**
   * `Lvl` counts from 0. Two wrappers made for the same level are different objects but change the
   * same list.
   */
  constructor(
    readonly Num: CNum,
    readonly Lvl: number,
  ) {
    super();
  }
}

/**
 * The keys are what scripts write, so renaming one breaks the scripts that use it.
 */
const templates: Readonly<Record<string, number>> = {
  none: c_oKweNumberingLevel.None,
  bullet: c_oKweNumberingLevel.Bullet,
  '1)': c_oKweNumberingLevel.DecimalBracket_Right,
  '1.': c_oKweNumberingLevel.DecimalDot_Right,
  'I.': c_oKweNumberingLevel.UpperRomanDot_Right,
  'A.': c_oKweNumberingLevel.UpperLetterDot_Left,
  'a)': c_oKweNumberingLevel.LowerLetterBracket_Left,
  'a.': c_oKweNumberingLevel.LowerLetterDot_Left,
  'i.': c_oKweNumberingLevel.LowerRomanDot_Right,
};
/**
 * These name just the kind of numeral; the text around it and the alignment are given separately
 * to `SetCustomType`.
 */
const formats: Readonly<Record<string, number>> = {
  none: c_oKweNumberingFormat.None,
  bullet: c_oKweNumberingFormat.Bullet,
  decimal: c_oKweNumberingFormat.Decimal,
  lowerRoman: c_oKweNumberingFormat.LowerRoman,
  upperRoman: c_oKweNumberingFormat.UpperRoman,
  lowerLetter: c_oKweNumberingFormat.LowerLetter,
  upperLetter: c_oKweNumberingFormat.UpperLetter,
  decimalZero: c_oKweNumberingFormat.DecimalZero,
};

const level = methodFor<ApiNumberingLevel>();
addWrapperMethods('ApiNumberingLevel', ApiNumberingLevel, 'numberingLevel', {
  SetTemplateType: level(
    [oneOf<number>(templates), text('')],
    ({ Num, Lvl }, kind, sign) => {
      // The sign matters for bullets alone: with '1.' a given sign is dropped without a message.
      if (kind === c_oKweNumberingLevel.Bullet) Num.SetLvlByType(Lvl, kind, sign, new CTextPr());
      else Num.SetLvlByType(Lvl, kind);
      return true;
    },
    { refused: false },
  ),
  SetCustomType: level(
    [oneOf<number>(formats), text(''), oneOf<number>({ left: align_Left, right: align_Right, center: align_Center })],
    ({ Num, Lvl }, format, shown, align) => {
      Num.SetLvlByFormat(Lvl, format, shown, align);
      return true;
    },
    { refused: false },
  ),
});

/** A list of the document, with its nine levels. */
export class ApiNumbering extends Wrapper {
  constructor(readonly Num: CNum) {
    super();
  }
}
const numbering = methodFor<ApiNumbering>();
// Indexes outside 0 to `levelCount - 1` don't reach the body, so a level wrapper from here points
// at a level that exists.
addWrapperMethods('ApiNumbering', ApiNumbering, 'numbering', {
  GetLevel: numbering([whole(0, levelCount - 1)], ({ Num }, index) => new ApiNumberingLevel(Num, index)),
});
