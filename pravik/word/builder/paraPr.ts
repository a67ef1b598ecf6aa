/*
 * Gives scripts the formatting of a paragraph to read and change. Setters go through
 * `changeParaPr`, which changes the record and then hands it to its owner, if there is one;
 * getters read through `shownParaPr`, which prefers the owner's compiled values. The setters and
 * getters of simple flags and of lengths are built from two tables and merged with those written
 * by hand. Scripts speak in twips, while the record keeps millimetres.
 */
import * as codes from '../../common/base/codes/textFormatting.ts';
import { MMToTwips, TwipsToMM } from '../../common/base/units.ts';
import { argument, flag, number, oneOf, whole, wrapped } from '../../common/builder/arguments.ts';
import { ApiBullet } from '../../common/builder/bullets.ts';
import { givenOrAutomatic } from '../../common/builder/color.ts';
import { addWrapperMethods, type Method, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { endOtherSpaces, withoutLetters } from '../../common/formatting/paragraph/countedLengths.ts';
import { ApiStyle } from './frame.ts';
import { paraPrToJson } from './jsonRecords.ts';
import {
  alignments,
  colorOfShading,
  type Owner,
  private_GetShd,
  shadingArguments,
  styleNamed,
  twips,
  wordOf,
} from './values.ts';

/**
 * Read both ways: `SetSpacingLine` turns a word into its code, and `GetSpacingLineRule` turns the
 * code back into the word.
 */
const lineRules = {
  auto: codes.linerule_Auto,
  atLeast: codes.linerule_AtLeast,
  exact: codes.linerule_Exact,
} as const;
const linesPerUnit = 240;

/** The formatting of a paragraph. */
export class ApiParaPr extends Wrapper {
  /**
   * Without a `Parent` the record stands alone, and changes stay in it until something else takes
   * it over.
   */
  constructor(
    readonly ParaPr: CParaPr,
    readonly Parent: Owner<CParaPr> | null = null,
  ) {
    super();
  }
}

const ofParagraph = methodFor<ApiParaPr>();

/**
 * The owner is told after the change, since it gets the whole record and not the single value. A
 * setter that wrote to `ParaPr` directly would leave the owner unaware.
 */
function changeParaPr(own: ApiParaPr, change: (paraPr: CParaPr) => void): true {
  change(own.ParaPr);
  own.Parent?.set(own.ParaPr);
  return true;
}

/** What holds: of a record alone, what it says itself. */
const shownParaPr = ({ ParaPr, Parent }: ApiParaPr): CParaPr => Parent?.getCompiled?.() ?? ParaPr;

/**
 * The key makes the method's name, and the value is the field in the record.
 */
const paragraphFlags = {
  KeepLines: 'KeepLines',
  KeepNext: 'KeepNext',
  PageBreakBefore: 'PageBreakBefore',
  WidowControl: 'WidowControl',
  ContextualSpacing: 'ContextualSpacing',
} as const;
/**
 * A getter answers null for a flag that isn't set anywhere it looks, which differs from false, for
 * a flag that is switched off.
 */
const flagMethods = Object.entries(paragraphFlags).flatMap(([name, field]) => [
  [
    `Set${name}`,
    ofParagraph([flag()], (own, isOn) => changeParaPr(own, (paraPr) => Object.assign(paraPr, { [field]: isOn }))),
  ] as const,
  [`Get${name}`, ofParagraph([], (own) => shownParaPr(own)[field] ?? null)] as const,
]);

/** Lengths in records within the record. */
const paragraphLengths = {
  IndLeft: ['Ind', 'Left'],
  IndRight: ['Ind', 'Right'],
  IndFirstLine: ['Ind', 'FirstLine'],
  SpacingBefore: ['Spacing', 'Before'],
  SpacingAfter: ['Spacing', 'After'],
} as const;
const lengthMethods = Object.entries(paragraphLengths).flatMap(([name, [part, field]]) => [
  [
    `Set${name}`,
    ofParagraph([twips], (own, value) =>
      changeParaPr(own, (paraPr) => {
        // Where an owner can compile, these are the values from before this change, because the
        // owner gets the record after this callback ends.
        const { Ind, Spacing } = shownParaPr(own);
        const chosen = { [field]: value };
        // One field is written into the existing part, so its neighbours stay: a new `Left` keeps
        // `FirstLine`.
        Object.assign(paraPr[part], chosen);
        // Spacing is settled inside the record, as the call's result isn't used. For indents a
        // replacement may come back; if none does, the present one stays.
        if (part === 'Spacing') endOtherSpaces(paraPr.Spacing, chosen, paraPr.Spacing, Spacing);
        else paraPr.Ind = withoutLetters(paraPr.Ind, [chosen], Ind) ?? paraPr.Ind;
      }),
    ),
  ] as const,
  [
    `Get${name}`,
    ofParagraph([], (own) => {
      // A length of 0 is returned as 0; null means that no length is set.
      const value = (shownParaPr(own)[part] as unknown as Record<string, number | undefined>)[field];
      return value === undefined ? null : MMToTwips(value);
    }),
  ] as const,
]);

type FlagName = keyof typeof paragraphFlags;
type LengthName = keyof typeof paragraphLengths;
/**
 * `Object.fromEntries` loses the method names, so this type spells them out again from the tables,
 * such as `SetKeepLines` and `GetIndLeft`. A new row in a table is covered without a change here.
 */
type FieldMethods = Record<`Set${FlagName | LengthName}`, Method<ApiParaPr, boolean>> &
  Record<`Get${FlagName}`, Method<ApiParaPr, boolean | null>> &
  Record<`Get${LengthName}`, Method<ApiParaPr, number | null>>;

addWrapperMethods('ApiParaPr', ApiParaPr, 'paraPr', {
  /** Texts of drawings have their lists by this. */
  SetBullet: ofParagraph([wrapped([ApiBullet])], (own, { Bullet }) =>
    changeParaPr(own, (paraPr) => Object.assign(paraPr, { Bullet: Bullet.createDuplicate() })),
  ),
  ToJSON: ofParagraph([flag(false)], ({ ParaPr }, hasStyles) => paraPrToJson(ParaPr, hasStyles)),
  ...(Object.fromEntries([...flagMethods, ...lengthMethods]) as unknown as FieldMethods),
  SetStyle: ofParagraph(
    [argument('ApiStyle', (one) => (one instanceof ApiStyle ? one : undefined))],
    (own, { Style }) => changeParaPr(own, (paraPr) => Object.assign(paraPr, { PStyle: Style.Id })),
    { refused: false },
  ),
  GetStyle: ofParagraph([], (own) => styleNamed(shownParaPr(own).PStyle)),
  SetJc: ofParagraph(
    [oneOf<number>(alignments)],
    (own, Jc) => changeParaPr(own, (paraPr) => Object.assign(paraPr, { Jc })),
    { refused: false },
  ),
  GetJc: ofParagraph([], (own) => wordOf<number | undefined>(alignments, shownParaPr(own).Jc)),
  SetOutlineLvl: ofParagraph(
    [whole(0, 9)],
    (own, level) => changeParaPr(own, (paraPr) => Object.assign(paraPr, { OutlineLvl: level > 8 ? undefined : level })),
    { refused: false },
  ),
  GetOutlineLvl: ofParagraph([], (own) => shownParaPr(own).OutlineLvl ?? null),
  /** One line is 240 where lines are as high as their text; else the height is in twips. */
  SetSpacingLine: ofParagraph(
    [number(), oneOf<number>(lineRules)],
    (own, value, LineRule) =>
      changeParaPr(own, ({ Spacing }) => {
        // With 'auto', 360 is stored as 1.5 lines; with 'exact', 240 twips are stored as about
        // 4.23 mm. `Line` can't be understood without its rule, so both are written together.
        const Line = LineRule === codes.linerule_Auto ? value / linesPerUnit : TwipsToMM(value);
        Object.assign(Spacing, { LineRule, Line });
      }),
    { refused: true },
  ),
  GetSpacingLineValue: ofParagraph([], (own) => {
    const { Line, LineRule } = shownParaPr(own).Spacing;
    // An unset value gives undefined here, not null as the getters of lengths do.
    if (Line === undefined) return undefined;
    return LineRule === codes.linerule_Auto ? Line * linesPerUnit : MMToTwips(Line);
  }),
  GetSpacingLineRule: ofParagraph([], (own) => {
    const { LineRule } = shownParaPr(own).Spacing;
    // A code that the table lacks is reported as 'atLeast'; a rule that isn't set gives undefined.
    return LineRule === undefined ? undefined : (wordOf<number>(lineRules, LineRule) ?? 'atLeast');
  }),
  SetShd: ofParagraph(shadingArguments, (own, kind, ...given) =>
    changeParaPr(own, (paraPr) => Object.assign(paraPr, { Shd: private_GetShd(kind, givenOrAutomatic(...given)) })),
  ),
  GetShd: ofParagraph([], (own) => {
    // The record itself must have shading before the value that holds is looked up, so shading
    // found just in the compiled values gives null.
    const shading = own.ParaPr.Shd && shownParaPr(own).Shd;
    return shading ? colorOfShading(shading) : null;
  }),
});
