/*
 * Compares the formatting before and after a tracked change and lists the properties that differ.
 * Two tables of readers, one for text and one for paragraphs, turn each property into a plain
 * value, and one generic comparison runs a table over both states. The API method finds these
 * states: a paragraph keeps its former one within its own properties, while a change of text
 * carries it as its value.
 */
import { c_oKweRevisionsChangeType as kinds } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CRevisionsChange } from '../../review/CRevisionsChange.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CStyles } from '../../styles/CStyles.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** A property that a tracked change gave another value. Lengths are in millimetres, sizes of letters in points. */
export interface ChangedProperty {
  readonly name: string;
  readonly value: boolean | number | string | null;
}

/**
 * Undefined means that the formatting says nothing of the property.
 */
type Value = ChangedProperty['value'] | undefined;
type Readers<Pr> = Readonly<Record<string, (pr: Pr, styles: CStyles) => Value>>;

/**
 * An id that leads to no style reads the same as no id.
 */
const styleName = (id: string | null | undefined, styles: CStyles): string | undefined =>
  (id && styles.Get(id)?.GetName()) || undefined;
/** Of what has no short name, only that it is another counts. */
const summary = (value: unknown): string | undefined => (value ? JSON.stringify(value) : undefined);

/**
 * The keys are the names that callers get, in the order in which they get them. A reader has to
 * give a primitive, since values are compared with ===; objects go through summary for that, or
 * two equal ones would count as different.
 */
const ofText: Readers<CTextPr> = {
  Style: ({ RStyle }, styles) => styleName(RStyle, styles),
  Font: ({ RFonts }) => RFonts.Ascii?.Name,
  FontSize: ({ FontSize }) => FontSize,
  Bold: ({ Bold }) => Bold,
  Italic: ({ Italic }) => Italic,
  Underline: ({ Underline }) => Underline,
  Strikeout: ({ Strikeout }) => Strikeout,
  DoubleStrikeout: ({ DStrikeout }) => DStrikeout,
  Caps: ({ Caps }) => Caps,
  SmallCaps: ({ SmallCaps }) => SmallCaps,
  Hidden: ({ Vanish }) => Vanish,
  VertAlign: ({ VertAlign }) => VertAlign,
  Spacing: ({ Spacing }) => Spacing,
  Position: ({ Position }) => Position,
  // Where a Unifill is set, Color is not looked at.
  Color: ({ Color, Unifill }) => summary(Unifill ?? Color),
  Highlight: ({ HighLight }) => summary(HighLight),
  Shade: ({ Shd }) => summary(Shd),
  Language: ({ Lang }) => Lang.Val,
};

const ofParagraph: Readers<CParaPr> = {
  Style: ({ PStyle }, styles) => styleName(PStyle, styles),
  Align: ({ Jc }) => Jc,
  IndentLeft: ({ Ind }) => Ind.Left,
  IndentRight: ({ Ind }) => Ind.Right,
  FirstLine: ({ Ind }) => Ind.FirstLine,
  SpaceBefore: ({ Spacing }) => Spacing.Before,
  SpaceAfter: ({ Spacing }) => Spacing.After,
  LineSpacing: ({ Spacing }) => Spacing.Line,
  List: ({ NumPr }) => summary(NumPr),
  KeepNext: ({ KeepNext }) => KeepNext,
  KeepLines: ({ KeepLines }) => KeepLines,
  PageBreakBefore: ({ PageBreakBefore }) => PageBreakBefore,
  WidowControl: ({ WidowControl }) => WidowControl,
  Tabs: ({ Tabs }) => summary(Tabs),
  Shade: ({ Shd }) => summary(Shd),
  Borders: ({ Brd }) => summary(Brd),
};

function differences<Pr>(readers: Readers<Pr>, now: Pr, before: Pr, styles: CStyles): ChangedProperty[] {
  return Object.entries(readers).flatMap(([name, read]) => {
    const value = read(now, styles);
    // Bold set now and unset before gives true; unset now and set before gives null, which tells
    // that the property is gone.
    return value === read(before, styles) ? [] : [{ name, value: value ?? null }];
  });
}

export const changedFormattingApi = methodsOf<kwe_docs_api>()({
  /** What a tracked change of formatting has changed. */
  kwe_GetChangedFormatting(change: CRevisionsChange): ChangedProperty[] {
    const styles = this.logicDocument?.Styles;
    const paragraph = change.GetElement() as Paragraph | null;
    const place = change.GetStartPos();
    if (!styles || !paragraph?.IsParagraph()) return [];
    const { PrChange } = paragraph.Pr;
    // PrChange is the former state; without it there is nothing to compare with.
    if (change.GetType() === kinds.ParaPr)
      return PrChange ? differences(ofParagraph, paragraph.Pr, PrChange, styles) : [];
    // A change of text needs a position that leads to its run; a plain number is refused.
    if (change.GetType() !== kinds.TextPr || !place || typeof place === 'number') return [];
    const run = paragraph.GetClassByPos(place);
    // Compares the run's own properties, not its compiled ones.
    return run?.IsRun() ? differences(ofText, (run as ParaRun).Pr, change.GetValue() as CTextPr, styles) : [];
  },
});
