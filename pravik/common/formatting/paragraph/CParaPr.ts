import { align_Left, linerule_Auto } from '../../base/codes/textFormatting.ts';
import { bool, byte, choice, double, given, local, nested, text } from '../../base/records/kinds.ts';
import { areFieldsUnset, type FieldKind, recordCode } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CDocumentBorder, documentBorder } from '../CDocumentBorder.ts';
import { CDocumentShd, documentShd } from '../CDocumentShd.ts';
import { groupOf } from '../groupOf.ts';
import { isEqualFieldByField } from '../isEqualFieldByField.ts';
import { TrackedRecord } from '../TrackedRecord.ts';
import { CTextPr } from '../text/CTextPr.ts';
import { framePr } from './CFramePr.ts';
import { CParaInd, paraInd } from './CParaInd.ts';
import { CParaTabs, paraTabs } from './CParaTabs.ts';
import type { CPresentationBullet } from './CPresentationBullet.ts';
import { drawingBullet, toPresentationBullet } from './drawingBullet.ts';
import { type NumPr, numPr } from './NumPr.ts';
import { ParaSpacing, paraSpacing } from './ParaSpacing.ts';

const sides = {
  Between: documentBorder,
  Bottom: documentBorder,
  Left: documentBorder,
  Right: documentBorder,
  Top: documentBorder,
  /** At the inner edge of pages whose margins are mirrored. */
  Bar: documentBorder,
};
const sideNames = ['Between', 'Bottom', 'Left', 'Right', 'Top'] as const;
const sidesCode = recordCode(sides);

/** The borders of a paragraph. */
export class CParaBorders extends wordRecord({
  /** Whether the paragraph is the first or the last of neighbours that share one group of borders. */
  First: bool,
  Last: bool,
  ...sides,
}) {
  override Is_Equal(other: this | null | undefined): boolean {
    return other ? sidesCode.isEqual(this, other) : false;
  }
}

const indents = { Ind: given(paraInd, () => new CParaInd()) };
const tabs = { Tabs: paraTabs };
const formatting = {
  Bidi: bool,
  ContextualSpacing: bool,
  Jc: choice<number>(),
  KeepLines: bool,
  KeepNext: bool,
  PageBreakBefore: bool,
  Spacing: given(paraSpacing, () => new ParaSpacing()),
  Shd: documentShd,
  Brd: given(
    groupOf<CParaBorders>(() => CParaBorders),
    () => new CParaBorders(),
  ),
  WidowControl: bool,
  NumPr: numPr,
  /** The id of the paragraph style. */
  PStyle: text,
  OutlineLvl: byte,
  SuppressLineNumbers: bool,
  /** Words are never divided, whatever the document says. */
  SuppressAutoHyphens: bool,
};

/** What only paragraphs of drawings and slides have. */
const drawingText = {
  /** The formatting that text of the paragraph starts from. */
  DefaultRunPr: groupOf<CTextPr>(() => CTextPr),
  Bullet: drawingBullet,
  /** The level of a list, which chooses the style. */
  Lvl: byte,
  DefaultTab: double,
  /** How much automatic line spacing is reduced, in text that is shrunk to fit. */
  LnSpcReduction: double,
};

/** What a compiled record tells of the styles. */
const compiled = { StyleTabs: local(paraTabs), StyleNumPr: local(numPr) };

/** Tabs and lists count as changed when they are not the same records. */
const trackedNames = [
  'ContextualSpacing',
  'Jc',
  'KeepLines',
  'KeepNext',
  'PageBreakBefore',
  'WidowControl',
  'PStyle',
  'Tabs',
  'NumPr',
] as const;

/** Rules of East Asian text; unset, they are in force. */
const eastAsian = {
  /** Lines keep to the grid of the page. */
  SnapToGrid: bool,
  /** Space parts ideographs from letters, and from digits. */
  AutoSpaceDE: bool,
  AutoSpaceDN: bool,
  /** Punctuation may hang over the edge. */
  OverflowPunct: bool,
};

const comparedCode = recordCode({ ...formatting, ...indents, ...tabs, FramePr: framePr });
const countedCode = recordCode({ ...formatting, ...indents, ...tabs });
const presetCode = recordCode(formatting);

/** The formatting of a paragraph: its own, that of a style or of a list level. What is unset is inherited. */
export class CParaPr extends wordRecord(
  { ...formatting, ...indents, ...tabs, FramePr: framePr, ...drawingText, ...compiled, ...eastAsian },
  TrackedRecord,
) {
  InitDefault(_compatibilityMode?: number): void {
    const { Lvl } = this;
    this.code.start(this);
    this.RemovePrChange();
    this.Lvl = Lvl;
    this.Bidi = false;
    this.ContextualSpacing = false;
    this.Ind.Set_FromObject({ Left: 0, Right: 0, FirstLine: 0 });
    this.Jc = align_Left;
    this.KeepLines = false;
    this.KeepNext = false;
    this.PageBreakBefore = false;
    this.SetSpacing(1, linerule_Auto, 0, 0, false, false);
    this.Shd = new CDocumentShd();
    this.Brd.First = true;
    this.Brd.Last = true;
    for (const side of sideNames) this.Brd[side] = new CDocumentBorder();
    this.WidowControl = true;
    this.Tabs = new CParaTabs();
    this.SuppressLineNumbers = false;
    this.SuppressAutoHyphens = false;
  }

  /** Borders are known by two names. */
  override Set_FromObject(plain?: object | null, isAbsentNull = false): void {
    const hasOther = plain && 'Borders' in plain && !('Brd' in plain);
    super.Set_FromObject(hasOther ? { ...plain, Brd: plain.Borders } : plain, isAbsentNull);
  }

  /** Whether both format a paragraph of a text document alike. */
  override Is_Equal(other: this | null | undefined): boolean {
    return other ? comparedCode.isEqual(this, other) : false;
  }

  /** Whether the second record has all values of the first one. */
  isEqual(first?: object | null, second?: object | null): boolean {
    return isEqualFieldByField(first, second);
  }

  /** Whether no formatting of text documents is set. In the preset of a list level, indents and tabs play no part. */
  override Is_Empty(options?: { isSingleLvlPresetJSON?: boolean }): boolean {
    const code = options?.isSingleLvlPresetJSON ? presetCode : countedCode;
    return areFieldsUnset(code, this, (value) => (value as CParaInd | ParaSpacing | CParaBorders).Is_Empty());
  }

  /** What a tracked change made different. */
  GetDiffPrChange(): CParaPr {
    const diff = new CParaPr();
    const { PrChange } = this;
    if (!PrChange) return diff;
    for (const name of trackedNames) {
      if (this[name] !== PrChange[name]) Object.assign(diff, { [name]: this[name] });
    }
    diff.Ind = this.Ind.Get_Diff(PrChange.Ind);
    diff.Spacing = this.Spacing.Get_Diff(PrChange.Spacing);
    return diff;
  }

  /** The list that the paragraph was in before a tracked change. */
  GetPrChangeNumPr(): NumPr | undefined {
    return this.PrChange?.NumPr;
  }

  /** Sets what is given. */
  SetSpacing(
    Line?: number,
    LineRule?: number,
    Before?: number,
    After?: number,
    BeforeAutoSpacing?: boolean,
    AfterAutoSpacing?: boolean,
  ): void {
    const given = { Line, LineRule, Before, After, BeforeAutoSpacing, AfterAutoSpacing };
    for (const [name, value] of Object.entries(given)) {
      if (value !== undefined) Object.assign(this.Spacing, { [name]: value });
    }
  }

  CheckBorderSpaces(): void {
    for (const side of sideNames) this.Brd[side]?.CheckSpace();
  }

  /** The bullet that the paragraph shows in a drawing or on a slide. */
  Get_PresentationBullet(theme?: CTheme | null, colorMap?: ClrMap | null): CPresentationBullet {
    return toPresentationBullet(this.Bullet, theme, colorMap);
  }

  /** The formatting that a paragraph takes along between a diagram's data and its shapes. */
  createDuplicateForSmartArt(): CParaPr {
    const copy = this.Copy();
    copy.PStyle = undefined;
    copy.NumPr = undefined;
    copy.FramePr = undefined;
    return copy;
  }

  GetPStyle(): string | undefined {
    return this.PStyle;
  }
}

export const paraPr: FieldKind<CParaPr> = nested<CParaPr>(() => CParaPr);
