/*
 * Turns a list level into a plain object and fills a level from such an object again. Format,
 * alignment and suffix travel as names, looked up in the same tables both ways; whatever the
 * tables lack becomes decimal, left or tab. Formatting records pass through JSON text on the way
 * out and are rebuilt by `Set_FromObject` on the way in.
 */
import {
  c_oKweCustomNumberingFormatAssociation,
  c_oKweNumberingFormat,
  c_oKweNumberingSuff,
} from '../../common/base/codes/numberingFormats.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CNumberingLvl } from './CNumberingLvl.ts';
import { CNumberingLvlLegacy } from './CNumberingLvlLegacy.ts';

/** A list level as text: in ready-made lists, and in those that the interface keeps for next time. */
export interface LevelJson {
  /**
   * Only written: `levelFromJson` does not read it, so its caller decides which level is filled.
   */
  ilvl?: number;
  numFmt?: string;
  /** Texts stand for themselves, numbers for the number of that level. */
  lvlText?: (string | number)[];
  lvlJc?: string;
  suff?: string;
  start?: number;
  restart?: number;
  pStyle?: string;
  isLgl?: boolean;
  legacy?: object;
  /** Formatting by the names of the records; colours of the theme are left out. */
  rPr?: object;
  pPr?: object;
}

const alignments = { left: align_Left, right: align_Right, center: align_Center };
const suffixes = { tab: c_oKweNumberingSuff.Tab, space: c_oKweNumberingSuff.Space, none: c_oKweNumberingSuff.None };
/** The formats of numbers by their names in files. */
export const numberFormatNames: Readonly<Record<string, number>> = {
  ...Object.fromEntries(
    Object.entries(c_oKweNumberingFormat).map(([name, format]) => [name[0]!.toLowerCase() + name.slice(1), format]),
  ),
  ...c_oKweCustomNumberingFormatAssociation,
};

/**
 * Where several names share a code, the first in the order of the table's keys wins.
 */
const nameOf = (names: Readonly<Record<string, number>>, value: number): string | undefined =>
  Object.keys(names).find((name) => names[name] === value);

/**
 * Only keys of the table itself count, so a name such as `toString` gives undefined and not an
 * inherited function.
 */
const valueNamed = (names: Readonly<Record<string, number>>, name: string | undefined): number | undefined =>
  name !== undefined && Object.hasOwn(names, name) ? names[name] : undefined;

const isDrawingRecord = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && 'createDuplicate' in value;

/**
 * Properties that are undefined or hold a record with `createDuplicate` vanish together with their
 * key; in an array such a record would leave null.
 */
const toPlain = (record: object): object =>
  JSON.parse(JSON.stringify(record, (_, value) => (isDrawingRecord(value) ? undefined : value)));

export function levelToJson(level: CNumberingLvl, index: number): LevelJson {
  const lvlText: (string | number)[] = [];
  // Neighbouring texts are joined into one: the elements of `Article %1.` become 'Article ', 0 and
  // '.', with levels counted from 0.
  for (const { Value } of level.LvlText) {
    const last = lvlText.at(-1);
    if (typeof Value === 'string' && typeof last === 'string') lvlText[lvlText.length - 1] = last + Value;
    else lvlText.push(Value);
  }
  const { PStyle, Legacy, IsLgl } = level;
  return {
    ilvl: index,
    numFmt: nameOf(numberFormatNames, level.Format) ?? 'decimal',
    lvlText,
    lvlJc: nameOf(alignments, level.Jc) ?? 'left',
    suff: nameOf(suffixes, level.Suff) ?? 'tab',
    start: level.Start,
    restart: level.Restart,
    ...(PStyle && { pStyle: PStyle }),
    ...(IsLgl && { isLgl: true }),
    ...(Legacy && { legacy: toPlain(Legacy) }),
    rPr: toPlain(level.TextPr),
    pPr: toPlain(level.ParaPr),
  };
}

/** Fills a fresh level; null where there is no JSON form of one. */
export function levelFromJson(level: CNumberingLvl, json: unknown): CNumberingLvl | null {
  // An empty object passes and gives a decimal level with an empty label.
  if (typeof json !== 'object' || json === null) return null;
  const { numFmt, lvlText, lvlJc, suff, start, restart, pStyle, isLgl, legacy, rPr, pPr } = json as LevelJson;
  level.SetFormat(valueNamed(numberFormatNames, numFmt) ?? c_oKweNumberingFormat.Decimal);
  level.FillLvlText(Array.isArray(lvlText) ? lvlText : []);
  level.Jc = valueNamed(alignments, lvlJc) ?? align_Left;
  level.Suff = valueNamed(suffixes, suff) ?? c_oKweNumberingSuff.Tab;
  // A start or restart of 0 is kept; only a missing or null one leaves what the level already has.
  level.Start = start ?? level.Start;
  level.Restart = restart ?? level.Restart;
  level.PStyle = pStyle;
  level.IsLgl = isLgl === true;
  level.TextPr = new CTextPr();
  level.TextPr.Set_FromObject(rPr);
  level.ParaPr = new CParaPr();
  level.ParaPr.Set_FromObject(pPr);
  // Without this entry the level's `Legacy` stays untouched, so a level that is used again would
  // keep its old one.
  if (legacy) {
    level.Legacy = new CNumberingLvlLegacy();
    level.Legacy.Set_FromObject(legacy);
  }
  return level;
}
