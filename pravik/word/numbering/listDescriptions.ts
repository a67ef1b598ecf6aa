import {
  c_oKweNumberingLevel as kinds,
  c_oKweMultiLevelNumbering as lists,
} from '../../common/base/codes/numberingFormats.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';
import type { LevelJson } from './levelJson.ts';

/** The list that a user asks for. Without levels, the one that was used last. */
export interface ListDescription {
  Type: 'remove' | 'bullet' | 'number';
  /** One level, or all nine. */
  Lvl?: LevelJson[];
  /** The levels are to number the headings. */
  Headings?: boolean;
}

/** The characters that the levels of a list show, for the fonts that they need. */
export function GetNumberingSymbols(description?: { Lvl?: unknown } | null): string {
  const levels = description?.Lvl;
  if (!Array.isArray(levels)) return '';
  return levels.map((json) => CNumberingLvl.FromJson(json)?.GetSymbols() ?? '').join('');
}

const bullets = [
  ['\u00b7', 'Symbol'],
  ['o', 'Courier New'],
  ['\u00a7', 'Wingdings'],
  ['v', 'Wingdings'],
  ['\u00d8', 'Wingdings'],
  ['\u00fc', 'Wingdings'],
  ['\u00a8', 'Symbol'],
  ['\u2013', 'Arial'],
] as const;

const numbers = [
  kinds.DecimalDot_Right,
  kinds.DecimalBracket_Right,
  kinds.UpperRomanDot_Right,
  kinds.UpperLetterDot_Left,
  kinds.LowerLetterBracket_Left,
  kinds.LowerLetterDot_Left,
  kinds.LowerRomanDot_Right,
] as const;

const multiLevels = [
  lists.MultiLevel_1_a_i,
  lists.MultiLevel_1_11_111,
  lists.MultiLevel_Bullet,
  lists.MultiLevel_Article_Section,
  lists.MultiLevel_Chapter,
  lists.MultiLevel_I_A_1,
  lists.MultiLevel_1_11_111_NoInd,
] as const;
/** Lists whose levels number the headings. */
const ofHeadings: readonly number[] = multiLevels.slice(3);

const levelCount = 9;

/** A single level says how its label looks and hangs; the text stays where the list has it. */
function singleLevel(level: CNumberingLvl): LevelJson {
  level.GetParaPr().Ind.Left = undefined;
  return level.ToJson(0);
}

function bulletLevel([text, font]: readonly [string, string]): LevelJson {
  const level = new CNumberingLvl();
  const textPr = new CTextPr();
  textPr.RFonts.SetAll(font, -1);
  level.SetByType(kinds.Bullet, 0, text, textPr);
  return singleLevel(level);
}

function numberedLevel(kind: number): LevelJson {
  const level = new CNumberingLvl();
  level.SetByType(kind, 0);
  return singleLevel(level);
}

function allLevels(list: number): LevelJson[] {
  return Array.from({ length: levelCount }, (_, index) => {
    const level = new CNumberingLvl();
    level.InitDefault(index, list);
    return level.ToJson(index);
  });
}

/**
 * The list behind a pair of numbers by which toolbars and macros name one: 0 for bullets, 1 for numbers, 2 for lists of
 * several levels; then the place among those, from 1 on, 0 for the usual one, or -1 for none.
 */
export function GetNumberingObjectByDeprecatedTypes(type: number, subtype: number): ListDescription | null {
  if (subtype === -1) return { Type: 'remove' };
  const kind = type === 0 ? 'bullet' : 'number';
  if (subtype === 0 && type < 2) return { Type: kind };
  const bullet = type === 0 ? bullets[subtype - 1] : undefined;
  if (bullet) return { Type: kind, Lvl: [bulletLevel(bullet)] };
  const number = type === 1 ? numbers[subtype - 1] : undefined;
  if (number !== undefined) return { Type: kind, Lvl: [numberedLevel(number)] };
  const list = type === 2 ? multiLevels[subtype - 1] : undefined;
  if (list === undefined) return null;
  return {
    Type: list === lists.MultiLevel_Bullet ? 'bullet' : 'number',
    Lvl: allLevels(list),
    Headings: ofHeadings.includes(list),
  };
}
