/*
 * Turns edits of a run into change objects that can be undone, redone, written to binary and
 * loaded when they come from someone else. Element changes alter Content through a shared base
 * class, and private_OnChange then lets caret, lines and marks follow. Formatting changes are
 * built by factories that join a change number, a kind for the binary form and a setter that
 * reports to afterFormattingChange. A split is told by two changes around the add and remove
 * changes that do the work. Undo takes them backwards, so undoing the end opens the bracket and
 * undoing the start closes it.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { CollaborativeEditing, g_oTableId, History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { bool, byte, choice, double, long, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { uniColor } from '../../common/format/colors/CUniColor.ts';
import { uniFill } from '../../common/format/fills/CUniFill.ts';
import { ln } from '../../common/format/lines/CLn.ts';
import { announcePicture } from '../../common/formatting/announcePicture.ts';
import { documentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { documentColor } from '../../common/formatting/CDocumentColor.ts';
import { documentShd } from '../../common/formatting/CDocumentShd.ts';
import { foldFieldChange } from '../../common/formatting/foldFieldChange.ts';
import {
  reviewInfo,
  type TrackedFormatting,
  TrackedFormattingChange,
} from '../../common/formatting/TrackedFormattingChange.ts';
import { CLang, lang } from '../../common/formatting/text/CLang.ts';
import { CRFonts, rFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import { CTextPr, highlight, textPr } from '../../common/formatting/text/CTextPr.ts';
import { fontReference } from '../../common/formatting/text/FontReference.ts';
import { CChangesBase, type ChangeColor, registerChange } from '../../common/history/changes/CChangesBase.ts';
import {
  type Maybe,
  type PropertyChangeClass,
  propertyChange,
} from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import type { CustomMarks } from '../annotators/CustomMarks.ts';
import { ReadRunElementFromBinary } from './elements/readElement.ts';
import type { ParaRun } from './ParaRun.ts';

/** Elements that were added to a run, or removed from it. */
abstract class RunContentChange extends CChangesContentBase<ParaRun, CRunElementBase> {
  /**
   * Hands out the run's own array and not a copy, so what the base class inserts or takes out
   * changes the run itself.
   */
  protected private_GetChangedArray(): CRunElementBase[] {
    return this.Class.Content;
  }

  /**
   * The element writes its own bytes, and private_ReadItem has to take exactly as many back, since
   * whatever follows comes from the same stream.
   */
  protected override private_WriteItem(writer: CMemory, element: CRunElementBase): void {
    element.Write_ToBinary(writer);
  }

  protected override private_ReadItem(reader: FT_Stream2): CRunElementBase | null {
    return ReadRunElementFromBinary(reader);
  }

  /**
   * Expects Content to be changed already: private_UpdatePositionsOnAdd compares the position with
   * a length that counts the new element. Nothing is recorded in History here, because this is the
   * replay of a record and not a new edit.
   */
  protected override private_OnChange(element: CRunElementBase, position: number, isAdded: boolean): void {
    const run = this.Class;
    if (isAdded) {
      // A split gives its elements to the other run. When its removal is undone they come back
      // here and need this run as their parent again.
      element.SetParent?.(run);
      run.private_UpdatePositionsOnAdd(position);
      run.private_UpdateMarksOnAdd(position, 1);
    } else {
      run.private_UpdatePositionsOnRemove(position, 1);
      run.private_UpdateMarksOnRemove(position, 1);
    }
    // The measured widths belong to the former elements, so the run has to be measured anew.
    run.RecalcInfo.Measure = true;
    run.OnContentChange();
    run.private_UpdateTrackRevisionOnChangeContent(false);
    run.private_UpdateDocumentOutline();
  }
}

export class CChangesRunAddItem extends RunContentChange {
  /**
   * The flag tells whether the elements get a coloured mark when someone else's change is loaded.
   * Add_ToContent asks for it, ConcatToContent does not.
   */
  constructor(run: ParaRun, position?: number, elements?: CRunElementBase[], isColored = false) {
    super(run, position, elements, true);
    this.Color = isColored;
  }

  override Load(color?: ChangeColor): void {
    super.Load(this.Color ? color : undefined);
  }

  /**
   * The base class decides where the element lands and returns the place. The marks have to use
   * that place and not the one the element was sent with, as the two may differ.
   */
  protected override private_InsertInArrayLoad(
    list: CRunElementBase[],
    element: CRunElementBase,
    arriving: number,
    color?: ChangeColor,
  ): number {
    const position = super.private_InsertInArrayLoad(list, element, arriving, color);
    const { CollaborativeMarks } = this.Class;
    if (color) {
      // Marks that are there make room first, then the new one is laid over the single element:
      // landing at 4, it covers 4 to 5. In the other order Update_OnAdd would run over the new
      // mark too.
      CollaborativeMarks.Update_OnAdd(position);
      CollaborativeMarks.Add(position, position + 1, color);
      CollaborativeEditing?.Add_ChangedClass(this.Class);
    }
    return position;
  }
}

export class CChangesRunRemoveItem extends RunContentChange {
  constructor(run: ParaRun, position?: number, elements?: CRunElementBase[]) {
    super(run, position, elements, false);
  }
}
registerChange(items.historyitem_ParaRun_AddItem, CChangesRunAddItem);
registerChange(items.historyitem_ParaRun_RemoveItem, CChangesRunRemoveItem);

/** The change of one field of a run's formatting. */
const valueChange = <Value>(
  type: number,
  kind: FieldKind<Value>,
  name: keyof CTextPr,
  isRemeasured = false,
): PropertyChangeClass<ParaRun, Value> =>
  propertyChange(
    type,
    kind,
    (run: ParaRun, value) => {
      // An undefined value is assigned as well and so clears the field. That is how undo brings
      // back a field that had not been set before.
      Object.assign(run.Pr, { [name]: value });
      run.afterFormattingChange(isRemeasured);
    },
    { getValue: ({ Pr }) => Pr[name] as Maybe<Value> },
  );

/**
 * Does what valueChange does, one level deeper. Pr.RFonts must exist when the setter runs, since
 * Object.assign throws on undefined. Another font can mean other widths, so the run is measured
 * anew for whichever field is set.
 */
const fontsChange = <Value>(
  type: number,
  kind: FieldKind<Value>,
  name: keyof CRFonts,
): PropertyChangeClass<ParaRun, Value> =>
  propertyChange(
    type,
    kind,
    (run: ParaRun, value) => {
      Object.assign(run.Pr.RFonts, { [name]: value });
      run.afterFormattingChange(true);
    },
    { getValue: ({ Pr }) => Pr.RFonts[name] as Maybe<Value> },
  );

/**
 * Languages are kept as numbers. Setting one leaves the measured widths as they are, hence the
 * false that is passed on.
 */
const langChange = (type: number, name: keyof CLang): PropertyChangeClass<ParaRun, number> =>
  propertyChange(
    type,
    long,
    (run: ParaRun, value) => {
      Object.assign(run.Pr.Lang, { [name]: value });
      run.afterFormattingChange(false);
    },
    { getValue: ({ Pr }) => Pr.Lang[name] as Maybe<number> },
  );

/**
 * A true at the end of these calls asks for a new measure. Bold, size, spacing or capitals alter
 * the room that letters take; underline, strikeout, colour and shading are painted on letters that
 * keep their place. A new field has to be sorted the same way, or lines would be laid out with
 * stale widths.
 */
export const CChangesRunBold = valueChange(items.historyitem_ParaRun_Bold, bool, 'Bold', true);
export const CChangesRunBoldCS = valueChange(items.historyitem_ParaRun_BoldCS, bool, 'BoldCS', true);
export const CChangesRunItalic = valueChange(items.historyitem_ParaRun_Italic, bool, 'Italic', true);
export const CChangesRunItalicCS = valueChange(items.historyitem_ParaRun_ItalicCS, bool, 'ItalicCS', true);
export const CChangesRunStrikeout = valueChange(items.historyitem_ParaRun_Strikeout, bool, 'Strikeout');
export const CChangesRunDStrikeout = valueChange(items.historyitem_ParaRun_DStrikeout, bool, 'DStrikeout');
export const CChangesRunUnderline = valueChange(items.historyitem_ParaRun_Underline, bool, 'Underline');
export const CChangesRunUnderlineKind = valueChange(
  items.historyitem_ParaRun_UnderlineKind,
  choice<number>(),
  'UnderlineKind',
);
export const CChangesRunBdr = valueChange(items.historyitem_ParaRun_Bdr, documentBorder, 'Bdr', true);
export const CChangesRunFontSize = valueChange(items.historyitem_ParaRun_FontSize, double, 'FontSize', true);
export const CChangesRunFontSizeCS = valueChange(items.historyitem_ParaRun_FontSizeCS, double, 'FontSizeCS', true);
export const CChangesRunColor = valueChange(items.historyitem_ParaRun_Color, documentColor, 'Color');
export const CChangesRunUnifill = valueChange(items.historyitem_ParaRun_Unifill, uniFill, 'Unifill');
export const CChangesRunTextFill = valueChange(items.historyitem_ParaRun_TextFill, uniFill, 'TextFill');
export const CChangesRunTextOutline = valueChange(items.historyitem_ParaRun_TextOutline, ln, 'TextOutline');
export const CChangesRunVertAlign = valueChange(items.historyitem_ParaRun_VertAlign, byte, 'VertAlign', true);
export const CChangesRunHighLight = valueChange(items.historyitem_ParaRun_HighLight, highlight, 'HighLight');
export const CChangesRunHighlightColor = valueChange(
  items.historyitem_ParaRun_HighlightColor,
  uniColor,
  'HighlightColor',
);
/**
 * A character style can bring fonts and sizes with it, so its change counts as one of measure
 * although the value is just an id.
 */
export const CChangesRunRStyle = valueChange(items.historyitem_ParaRun_RStyle, text, 'RStyle', true);
export const CChangesRunSpacing = valueChange(items.historyitem_ParaRun_Spacing, double, 'Spacing', true);
export const CChangesRunCaps = valueChange(items.historyitem_ParaRun_Caps, bool, 'Caps', true);
export const CChangesRunSmallCaps = valueChange(items.historyitem_ParaRun_SmallCaps, bool, 'SmallCaps', true);
export const CChangesRunPosition = valueChange(items.historyitem_ParaRun_Position, double, 'Position', true);
export const CChangesRunShd = valueChange(items.historyitem_ParaRun_Shd, documentShd, 'Shd');
export const CChangesRunCS = valueChange(items.historyitem_ParaRun_CS, bool, 'CS', true);
export const CChangesRunRTL = valueChange(items.historyitem_ParaRun_RTL, bool, 'RTL', true);
export const CChangesRunVanish = valueChange(items.historyitem_ParaRun_Vanish, bool, 'Vanish', true);
export const CChangesRunLigatures = valueChange(
  items.historyitem_ParaRun_Ligatures,
  choice<number>(),
  'Ligatures',
  true,
);

/**
 * Fonts are named separately for the kinds of characters, so that one can be altered and undone
 * without touching the others.
 */
export const CChangesRunRFontsAscii = fontsChange(items.historyitem_ParaRun_RFonts_Ascii, fontReference, 'Ascii');
export const CChangesRunRFontsHAnsi = fontsChange(items.historyitem_ParaRun_RFonts_HAnsi, fontReference, 'HAnsi');
export const CChangesRunRFontsCS = fontsChange(items.historyitem_ParaRun_RFonts_CS, fontReference, 'CS');
export const CChangesRunRFontsEastAsia = fontsChange(
  items.historyitem_ParaRun_RFonts_EastAsia,
  fontReference,
  'EastAsia',
);
export const CChangesRunRFontsHint = fontsChange(items.historyitem_ParaRun_RFonts_Hint, long, 'Hint');
export const CChangesRunRFontsAsciiTheme = fontsChange(items.historyitem_ParaRun_RFonts_AsciiTheme, text, 'AsciiTheme');
export const CChangesRunRFontsHAnsiTheme = fontsChange(items.historyitem_ParaRun_RFonts_HAnsiTheme, text, 'HAnsiTheme');
export const CChangesRunRFontsCSTheme = fontsChange(items.historyitem_ParaRun_RFonts_CSTheme, text, 'CSTheme');
export const CChangesRunRFontsEastAsiaTheme = fontsChange(
  items.historyitem_ParaRun_RFonts_EastAsiaTheme,
  text,
  'EastAsiaTheme',
);

export const CChangesRunLangVal = langChange(items.historyitem_ParaRun_Lang_Val, 'Val');
export const CChangesRunLangBidi = langChange(items.historyitem_ParaRun_Lang_Bidi, 'Bidi');
export const CChangesRunLangEastAsia = langChange(items.historyitem_ParaRun_Lang_EastAsia, 'EastAsia');

// Records that are changed field by field later are copied, so that the change keeps what it was made with.

const RFontsChange = propertyChange(
  items.historyitem_ParaRun_RFonts,
  rFonts,
  (run: ParaRun, value) => {
    // Without a value an empty record is put in place of undefined, because fontsChange assigns
    // into Pr.RFonts and would throw.
    run.Pr.RFonts = value ? value.Copy() : new CRFonts();
    run.afterFormattingChange(true);
  },
  { getValue: ({ Pr }) => Pr.RFonts.Copy() },
);

export class CChangesRunRFonts extends RFontsChange {
  /**
   * Leaves the merging to foldFieldChange. It gets the table from change number to field name, the
   * number of the change that replaces all formatting, and a way to make empty fonts.
   */
  override Merge(later: CChangesBase): boolean {
    return foldFieldChange<CRFonts>(this, later, items.historyitem_ParaRun_TextPr, foldedFonts, () => new CRFonts());
  }
}
registerChange(items.historyitem_ParaRun_RFonts, CChangesRunRFonts);

/**
 * Stands behind the class that uses it. That works because Merge reads it when called, not while
 * the class is being defined; a static field or a call at load time would find it uninitialised.
 */
const foldedFonts = {
  [items.historyitem_ParaRun_RFonts_Ascii]: 'Ascii',
  [items.historyitem_ParaRun_RFonts_HAnsi]: 'HAnsi',
  [items.historyitem_ParaRun_RFonts_CS]: 'CS',
  [items.historyitem_ParaRun_RFonts_EastAsia]: 'EastAsia',
  [items.historyitem_ParaRun_RFonts_Hint]: 'Hint',
} as const;

const LangChange = propertyChange(
  items.historyitem_ParaRun_Lang,
  lang,
  (run: ParaRun, value) => {
    // As with the fonts, langChange assigns into this record, so it is not left undefined.
    run.Pr.Lang = value ? value.Copy() : new CLang();
    run.afterFormattingChange(false);
  },
  { getValue: ({ Pr }) => Pr.Lang.Copy() },
);

export class CChangesRunLang extends LangChange {
  override Merge(later: CChangesBase): boolean {
    return foldFieldChange<CLang>(this, later, items.historyitem_ParaRun_TextPr, foldedLanguages, () => new CLang());
  }
}
registerChange(items.historyitem_ParaRun_Lang, CChangesRunLang);

const foldedLanguages = {
  [items.historyitem_ParaRun_Lang_Bidi]: 'Bidi',
  [items.historyitem_ParaRun_Lang_EastAsia]: 'EastAsia',
  [items.historyitem_ParaRun_Lang_Val]: 'Val',
} as const;

const TextPrChange = propertyChange(
  items.historyitem_ParaRun_TextPr,
  textPr,
  (run: ParaRun, value) => {
    // With true the copy takes the review data inside the formatting along, so undo restores the
    // tracked state too. As the whole record is replaced, the run is measured anew without asking
    // which fields differ.
    run.Pr = value ? value.Copy(true) : new CTextPr();
    run.afterFormattingChange(true);
  },
  { getValue: ({ Pr }) => Pr.Copy(true) },
);

export class CChangesRunTextPr extends TextPrChange {
  /**
   * The base class has to put the new formatting in place first, since the fill that may hold a
   * picture is read from the run afterwards. The run is coloured when both the change asks for it
   * and a colour has come along.
   */
  override Load(color?: ChangeColor): void {
    super.Load(color);
    announcePicture(this.Class.Pr.Unifill);
    if (this.Color && color) this.Class.setCollPrChangeColor(color);
  }
}
registerChange(items.historyitem_ParaRun_TextPr, CChangesRunTextPr);

// Tracked changes

const RunReviewChange = propertyChange(
  items.historyitem_ParaRun_ReviewType,
  reviewInfo,
  (run: ParaRun, info) => {
    // Without info the run is left with no review record. updateTrackRevisions comes second, so
    // that it finds the new state.
    run.ReviewInfo = info?.Copy();
    run.updateTrackRevisions();
  },
  { getValue: ({ ReviewInfo }) => ReviewInfo?.Copy() },
);

export class CChangesRunContentReviewInfo extends RunReviewChange {
  /** Who has only gone on writing leaves it settled. */
  override onTopOf(info: typeof this.New): ReturnType<InstanceType<typeof RunReviewChange>['onTopOf']> {
    // Equal types in Old and New mean that the change renewed the record but not its kind. If both
    // are additions and info is a removal, the result is null; if info is an addition too, the
    // base class decides.
    const isOnlyLater = this.Old?.Type === this.New?.Type && info?.Type !== this.New?.Type;
    return isOnlyLater ? null : super.onTopOf(info);
  }
}
registerChange(items.historyitem_ParaRun_ReviewType, CChangesRunContentReviewInfo);

/**
 * Sets the review record that lies inside the formatting, not the one of the run itself. It moves
 * no letters, which is why it is marked as needing no layout.
 */
export const CChangesRunPrReviewInfo = propertyChange(
  items.historyitem_ParaRun_PrReviewInfo,
  reviewInfo,
  (run: ParaRun, info) => {
    run.Pr.ReviewInfo = info?.Copy();
    run.updateTrackRevisions();
  },
  { noLayout: true },
);

/** Starts or drops the tracked change of a run's formatting. */
export class CChangesRunPrChange extends TrackedFormattingChange<ParaRun, CTextPr> {
  protected create(): CTextPr {
    return new CTextPr();
  }

  protected set({ PrChange, ReviewInfo: info }: TrackedFormatting<CTextPr>): void {
    this.Class.Pr.SetPrChange(PrChange, info);
    this.Class.updateTrackRevisions();
  }
}
registerChange(items.historyitem_ParaRun_PrChange, CChangesRunPrChange);

/** Brackets the move of elements into another run, so that positions which others hold move along. */
abstract class SplitChange extends CChangesBase<ParaRun> {
  /** What lies behind this goes along. */
  Pos: number;
  /**
   * Null until it is read or set, or when the id is not found in the table. getCut and createBack
   * then return null, and nothing is reported to the marks of plug-ins as moved.
   */
  NewRun: ParaRun | null;
  /** Where it goes in the other run: behind all that it has. */
  NewPos: number;
  /** How the elements looked before they came to a run that looks otherwise, all of them. */
  formerLook: CTextPr | null = null;

  /**
   * Splitting a run of five elements at 3 gives Pos 3 and NewPos 0: elements 3 and 4 become 0 and
   * 1 of the new run.
   */
  constructor(run: ParaRun, position = 0, newRun: ParaRun | null = null, newPosition = 0) {
    super(run);
    this.Pos = position;
    this.NewRun = newRun;
    this.NewPos = newPosition;
  }

  /**
   * Tells the move as two places, and setCut takes such a pair back once it has been adjusted. The
   * two methods must stay mirror images of each other.
   */
  getCut(): { from: { container: object; position: number }; to: { container: object; position: number } } | null {
    if (!this.NewRun) return null;
    return {
      from: { container: this.Class, position: this.Pos },
      to: { container: this.NewRun, position: this.NewPos },
    };
  }
  setCut({ from, to }: NonNullable<ReturnType<SplitChange['getCut']>>): void {
    [this.Class, this.Pos] = [from.container as ParaRun, from.position];
    [this.NewRun, this.NewPos] = [to.container as ParaRun, to.position];
  }

  /**
   * Makes a change of formatting or review record fit the state the runs have now. Old is taken
   * from the changed run as it stands. For the new run, New is what the divided run has at
   * present, so that both parts look alike even if that look has altered since the split was made.
   * Changes of other kinds are given back as they are.
   */
  renewLook(change: CChangesBase): CChangesBase {
    const isNew = change.Class === this.NewRun;
    if (change instanceof CChangesRunTextPr) {
      const { Class: run, New } = change;
      return new CChangesRunTextPr(run, run.Pr.Copy(true), isNew ? this.Class.Pr.Copy(true) : New);
    }
    if (!(change instanceof CChangesRunContentReviewInfo)) return change;
    const { Class: run, New } = change;
    return new CChangesRunContentReviewInfo(run, run.ReviewInfo?.Copy(), isNew ? this.Class.ReviewInfo?.Copy() : New);
  }

  /** What plug-ins have marked in the run goes along. */
  private get customMarks(): CustomMarks | undefined {
    // Either run may be without a paragraph, the new one before its container has placed it, so
    // the other is asked as well.
    return (this.Class.Paragraph ?? this.NewRun?.Paragraph)?.LogicDocument?.textAnnotator?.marks;
  }
  /**
   * A cut at 0 means that the whole run goes, which is reported as joining it to the other run;
   * any other place is reported as a split. So undoing a split at 3 shows up here as a move from 0
   * of the new run to 3 of the old one, and thus as a join.
   */
  protected begin(): void {
    const { Class: run, Pos, NewRun: next, NewPos, customMarks: marks } = this;
    History.Positions?.OnStart_SplitRun(run, Pos, Pos === 0);
    // Has to be compared before the elements move. It is worked out on every start, so a repeated
    // change does not keep an outdated look.
    this.formerLook = next && Pos === 0 && !run.Pr.Is_Equal(next.Pr) ? run.Pr.Copy() : null;
    if (next && Pos === 0) marks?.beginConcat(next, NewPos, run.Id);
    else if (next) marks?.beginSplit(run.Id, Pos, next);
  }
  /**
   * Closes what begin has opened, naming the receiving run and the place where the elements
   * landed.
   */
  protected end(): void {
    if (this.NewRun) History.Positions?.OnEnd_SplitRun(this.NewRun, this.NewPos);
    this.customMarks?.endMove();
  }
  /** The same elements on their way back. */
  protected createBack(Change: typeof CChangesRunOnStartSplit | typeof CChangesRunOnEndSplit): SplitChange | null {
    // Swaps both ends. From run A at 3 to run B at 0 becomes from B at 0 to A at 3.
    return this.NewRun && new Change(this.NewRun, this.NewPos, this.Class, this.Pos);
  }

  override Load(): void {
    this.Redo();
  }

  /**
   * Built through the constructor of the object itself, so a start gives a start and an end gives
   * an end. formerLook is not handed over, as begin works it out.
   */
  Copy(): this {
    const Class = this.constructor as new (...args: [ParaRun, number, ParaRun | null, number]) => this;
    return new Class(this.Class, this.Pos, this.NewRun, this.NewPos);
  }

  override IsNeedRecalculate(): boolean {
    // The bracket moves no elements; the add and remove changes inside it are what concerns the
    // layout.
    return false;
  }

  /**
   * ReadFromBinary takes the three values in this same order, so neither can be altered alone.
   */
  WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Pos);
    writer.WriteString2(this.NewRun?.Id ?? '');
    writer.WriteLong(this.NewPos);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Pos = reader.GetLong();
    // The run is stored by its id, so it has to be in the table before this change is read.
    this.NewRun = g_oTableId.Get_ById<ParaRun>(reader.GetString2());
    this.NewPos = reader.GetLong();
  }
}

export class CChangesRunOnStartSplit extends SplitChange {
  Redo(): void {
    this.begin();
  }
  /**
   * When a split is undone this change comes last, so it must close the bracket: it acts as an end
   * that names the old run and its cut.
   */
  Undo(): void {
    this.createBack(CChangesRunOnEndSplit)?.Redo();
  }
  CreateReverseChange(): SplitChange | null {
    return this.createBack(CChangesRunOnEndSplit);
  }
}
registerChange(items.historyitem_ParaRun_OnStartSplit, CChangesRunOnStartSplit);

export class CChangesRunOnEndSplit extends SplitChange {
  /**
   * The opening change already tells the cut, so that one move is not told twice.
   */
  override getCut(): null {
    return null;
  }
  Redo(): void {
    this.end();
  }
  /**
   * When a split is undone this change comes first, so it opens the bracket for the way back, with
   * the new run as the source.
   */
  Undo(): void {
    this.createBack(CChangesRunOnStartSplit)?.Redo();
  }
  CreateReverseChange(): SplitChange | null {
    return this.createBack(CChangesRunOnStartSplit);
  }
}
registerChange(items.historyitem_ParaRun_OnEndSplit, CChangesRunOnEndSplit);
