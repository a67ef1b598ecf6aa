/*
 * Holds the page settings of a document section and turns edits of them into history changes. A
 * setter compares the old value with the new one and, where they differ, hands both to a change
 * object instead of assigning the field. Settings take a route that can first store a snapshot of
 * the section for tracked changes, while headers and footers bypass that step. Getters used for
 * layout may answer from another section that the document's layout puts in place of this one.
 * When a change asks for a new layout, the section looks up its index in the document and
 * refreshes from where its content begins.
 */
import {
  c_oKweLineNumberRestartType,
  c_oKwePageOrientation,
  c_oKweSectionBreakType,
} from '../../common/base/codes/binary/documentProperties.ts';
import {
  historyitem_Section_Footer_First,
  historyitem_Section_Header_First,
  historyitem_Section_LnNumType,
} from '../../common/base/codes/historyItems.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { historyitem_type_Section } from '../../common/base/codes/objectTypes.ts';
import { g_oIdCounter, g_oTableId, History, IsCheckSymbols } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { KweCommon } from '../../common/base/namespaces.ts';
import { isSameKept, type KeptItems } from '../../common/base/records/keptItems.ts';
import type { WordRecord } from '../../common/base/records/wordRecord.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { AddAndExecuteChange } from '../../common/history/AddAndExecuteChange.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { Maybe, PropertyChangeClass } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CDocumentColumnsProps } from './CDocumentColumnsProps.ts';
import { defaultEndnotePr, defaultFootnotePr, FootnotePr } from './FootnotePr.ts';
import {
  continuedNumbering,
  type SectionDocGrid,
  SectionLnNumType,
  SectionPageBorders,
  SectionPageMargins,
  SectionPageNumType,
  SectionPageSize,
} from './pageRecords.ts';
import { SectionColumn, SectionColumns } from './SectionColumns.ts';
import { SectionLayoutColumnInfo, SectionLayoutInfo } from './SectionLayoutInfo.ts';
import * as changes from './sectionChanges.ts';
import type { HeaderFooter, SectionDocument } from './sectionServices.ts';

/** Lengths that differ by less are the same. */
const tolerance = 0.001;
/** A width that the ruler and the dialog show as the same: half a twip more than one. */
const shownTolerance = 0.01763;
/** Where the margins leave no room at all, text still gets this much. */
const leastWidth = 10;
/**
 * Get_LayoutInfo gives this width to a column that is counted but has no entry in the list of
 * columns.
 */
const loneColumnWidth = 170.9;

/**
 * A difference of exactly the tolerance still counts as the same: 210 and 210.0005 do not differ,
 * 210 and 210.002 do.
 */
const differs = (first: number, second: number): boolean => Math.abs(first - second) > tolerance;

/**
 * The names double as field names of SectPr, so a loop over them reaches each place for a header
 * or footer. This order is the one in which they are copied, listed and cleared.
 */
const slotsInOrder = [
  'HeaderFirst',
  'HeaderEven',
  'HeaderDefault',
  'FooterFirst',
  'FooterEven',
  'FooterDefault',
] as const;
/**
 * The same places with the default ones ahead. RemoveHeader searches in this order, so of a header
 * that stands in two places the default one is emptied first.
 */
const slotsByUse = [
  'HeaderDefault',
  'HeaderEven',
  'HeaderFirst',
  'FooterDefault',
  'FooterEven',
  'FooterFirst',
] as const;

/**
 * hasSettingsOf compares the margins named here and the records named below. A margin or record
 * missing from these lists would not count as a difference, and dropEmptyChange could then settle
 * a tracked change that altered it.
 */
const margins = ['Left', 'Top', 'Right', 'Bottom', 'Header', 'Footer', 'Gutter'] as const;
const records = ['Borders', 'PageNumType', 'Columns', 'FootnotePr', 'EndnotePr', 'LnNumType', 'DocGrid'] as const;

/**
 * First wins over even: with both flags set the result is the First place. With isHeader and
 * isEven alone it is HeaderEven, and with no flag at all FooterDefault.
 */
function slotOf(isHeader: boolean, isFirst: boolean, isEven: boolean): changes.HeaderFooterSlot {
  const kind = isFirst ? 'First' : isEven ? 'Even' : 'Default';
  return `${isHeader ? 'Header' : 'Footer'}${kind}`;
}

/**
 * The four edges of the text area, measured from the left and top of the page. Right and Bottom
 * are positions, not margins: on a page 210 wide with a right margin of 15, Right is 195.
 */
export interface PageFrame {
  Left: number;
  Top: number;
  Right: number;
  Bottom: number;
}

/** The pages of one section of a document: their size and margins, columns and borders, headers, notes and numbers. */
export class SectPr {
  Id = g_oIdCounter.Get_NewId();
  Type: number = c_oKweSectionBreakType.NextPage;
  /**
   * Readonly fixes the record, not what is in it: its lengths still change, through the change
   * classes and when the section is read from binary. The same goes for the other readonly records
   * below.
   */
  readonly PageSize = new SectionPageSize();
  readonly PageMargins = new SectionPageMargins();
  /**
   * May be null. The section then tracks nothing, is laid out on its own page and takes open note
   * settings from the defaults.
   */
  LogicDocument: SectionDocument | null;
  readonly Borders = new SectionPageBorders();
  readonly PageNumType = new SectionPageNumType();
  /**
   * In this and the next five fields null means that the section has none of its own in that
   * place.
   */
  FooterFirst: HeaderFooter | null = null;
  FooterEven: HeaderFooter | null = null;
  FooterDefault: HeaderFooter | null = null;
  HeaderFirst: HeaderFooter | null = null;
  HeaderEven: HeaderFooter | null = null;
  HeaderDefault: HeaderFooter | null = null;
  TitlePage = false;
  GutterRTL = false;
  readonly Columns = new SectionColumns();
  readonly FootnotePr = new FootnotePr();
  readonly EndnotePr = new FootnotePr();
  /**
   * Undefined means that lines are not numbered; HaveLineNumbers tests for just that.
   */
  LnNumType: SectionLnNumType | undefined = undefined;
  DocGrid: SectionDocGrid | undefined = undefined;
  /** The section as it was before a tracked change of it. */
  PrChange: SectPr | null = null;
  /** Of such a section: who has changed it since, and when. */
  ReviewInfo: ReviewInfo | undefined = undefined;
  /** What the file says of the section that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  /**
   * The field initialisers have run by now, so the Id is there to register under and the page
   * number format has its starting value when fonts are picked for it.
   */
  constructor(logicDocument: SectionDocument | null = null) {
    this.LogicDocument = logicDocument;
    g_oTableId.Add(this, this.Id);
    this.CheckPageNumSymbols();
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }

  /**
   * Compares by identity. Numbers and booleans that are equal make no change, but a freshly built
   * record or array is always different, so callers that build one should compare its content
   * first. Null and undefined differ too, which is why setters bring an absent value to one form
   * before they call this.
   */
  private set<Value>(Change: PropertyChangeClass<SectPr, Value>, old: Maybe<Value>, value: Maybe<Value>): void {
    if (old !== value) AddAndExecuteChange(new Change(this, old, value));
  }

  /** Changes a setting, of which tracked changes tell. */
  private change<Value>(Change: PropertyChangeClass<SectPr, Value>, old: Maybe<Value>, value: Maybe<Value>): void {
    // This test comes before tracking, so setting a value again starts no tracked change.
    if (old === value) return;
    // Only the first change takes the snapshot. As long as PrChange is set, later ones leave it
    // alone, so it goes on showing the state before the whole run of edits.
    if (!this.PrChange && this.isTracked()) this.track(ReviewInfo.now());
    this.set(Change, old, value);
  }

  private isTracked(): boolean {
    // Without a document, or with one that does not track, nothing is recorded. The same holds for
    // a section that is not in the document's list, which keeps the copies made in track and
    // snapshot from being tracked themselves.
    const document = this.LogicDocument;
    if (!document?.IsTrackRevisions?.() || !History.CanAddChanges()) return false;
    const index = document.SectionsInfo.Find(this);
    // One that the person has just added is new as a whole.
    return index >= 0 && document.SectionsInfo.GetEndParagraph(index)?.isAddedByUser?.() !== true;
  }

  /** What the section is now is from here on what it was before. */
  private track(info: ReviewInfo): void {
    // Must run before the setting changes, or the copy would already hold the new value. The null
    // given below as the old value of PrChange means that no tracked change may be pending when
    // this is called.
    const before = new SectPr(this.LogicDocument);
    before.copySettings(this);
    before.set(changes.CChangesSectionReviewInfo, undefined, info);
    this.set(changes.CChangesSectionPrChange, null, before);
  }

  /** Takes every property of another section. Its headers and footers are shared. */
  Copy(other: SectPr | null | undefined): void {
    // An absent source, or the section itself, changes nothing.
    if (!other || other === this) return;
    for (const slot of slotsInOrder) this.setSlot(slot, other[slot]);
    this.copySettings(other);
  }

  /** As it is now, for a copied text: the section itself may change before that is pasted. */
  snapshot(): SectPr {
    // The copy has an Id of its own but points to the same header and footer objects.
    const copy = new SectPr(this.LogicDocument);
    copy.Copy(this);
    return copy;
  }

  /** All but headers and footers. */
  private copySettings(other: SectPr): void {
    // Each step goes through a setter that skips equal values, so only real differences reach the
    // history. On a tracked section the first difference takes the snapshot, which therefore still
    // holds all the old settings.
    this.Set_Type(other.Type);
    this.SetPageSize(other.PageSize.W, other.PageSize.H);
    // With false the page is not turned along: size and margins are taken from the other section
    // as they are, and turning would swap them once more.
    this.SetOrientation(other.PageSize.Orient, false);
    const { Left, Top, Right, Bottom, Header, Footer, Gutter } = other.PageMargins;
    this.SetPageMargins(Left, Top, Right, Bottom);
    this.SetPageMarginHeader(Header);
    this.SetPageMarginFooter(Footer);
    this.SetGutter(Gutter);
    this.SetGutterRTL(other.GutterRTL);
    // Borders are compared by content and copied, so that the two sections do not share one border
    // object.
    for (const side of ['Top', 'Left', 'Right', 'Bottom'] as const)
      if (!this.Borders[side].Is_Equal(other.Borders[side])) this.setBorder(side, other.Borders[side].Copy());
    this.Set_Borders_Display(other.Borders.Display);
    this.SetBordersOffsetFrom(other.Borders.OffsetFrom);
    this.Set_Borders_ZOrder(other.Borders.ZOrder);
    const { Start, Format, ChapStyle, ChapSep } = other.PageNumType;
    this.SetPageNumStart(Start);
    this.SetPageNumFormat(Format);
    this.SetPageNumChapStyle(ChapStyle);
    this.SetPageNumChapSep(ChapSep);
    this.Set_TitlePage(other.TitlePage);
    const { EqualWidth, Num, Space, Sep, Cols } = other.Columns;
    this.Set_Columns_EqualWidth(EqualWidth);
    this.Set_Columns_Num(Num);
    this.Set_Columns_Space(Space);
    this.Set_Columns_Sep(Sep);
    // The mapped array is a new object and would count as a change even when both lists are empty.
    // This test keeps such an empty change out of the history.
    if (this.Columns.Cols.length || Cols.length) this.Set_Columns_Cols(Cols.map((column) => column.Copy()));
    // Copies the raw fields and not what the getters answer. A field that the other section leaves
    // open stays open here and goes on following the document.
    for (const field of ['Pos', 'NumFormat', 'NumStart', 'NumRestart'] as const) {
      this.change(changes.footnoteChanges[field], this.FootnotePr[field], other.FootnotePr[field]);
      this.change(changes.endnoteChanges[field], this.EndnotePr[field], other.EndnotePr[field]);
    }
    const numbers = other.LnNumType;
    if (numbers) this.SetLineNumbers(numbers.CountBy, numbers.Distance, numbers.Start, numbers.Restart);
    else this.RemoveLineNumbers();
    // Where the other section has a grid, its content decides; where it has none, there is
    // something to do only if this section has one to drop.
    if (other.DocGrid ? !other.DocGrid.Is_Equal(this.DocGrid) : this.DocGrid)
      this.change(changes.CChangesSectionDocGrid, this.DocGrid, other.DocGrid?.Copy());
    if (!isSameKept(this.kept, other.kept)) this.change(changes.CChangesSectionKept, this.kept, other.kept);
  }

  /** Accepts or rejects a tracked change. Headers and footers are no part of it. */
  settleChange(isAccepted: boolean): void {
    // Rejecting copies the old settings back while PrChange is still set, so that the copying does
    // not start a tracked change of its own. Only then is PrChange cleared. Accepting just clears
    // it, as the new settings are already in place.
    const { PrChange: before } = this;
    if (!before) return;
    if (!isAccepted) this.copySettings(before);
    this.set(changes.CChangesSectionPrChange, before, null);
  }

  /** A tracked change after which all is as it was before is none. */
  dropEmptyChange(): void {
    // Settling as accepted leaves the present values alone, so lengths that differ by a rounding
    // error are not written again.
    if (this.PrChange && this.hasSettingsOf(this.PrChange)) this.settleChange(true);
  }

  /** Of a tracked change, what was before is what comes of it from here on, and the other way round. */
  turnChange(info: ReviewInfo): void {
    const { PrChange: before } = this;
    if (!before) return;
    // Cleared first, because track gives null as the old value of PrChange. Then the present state
    // becomes the snapshot and the former one is copied in: a width that went from 210 to 297 is
    // afterwards 210, with 297 as what was before.
    this.set(changes.CChangesSectionPrChange, before, null);
    this.track(info);
    this.copySettings(before);
  }

  /** Takes the settings of another section as a tracked change. Headers and footers stay. */
  takeTracked(other: SectPr, info: ReviewInfo): void {
    // Leaves early when nothing would differ, so no empty tracked change arises. Otherwise the
    // snapshot has to come before the copying, and with it set the setters below take no second
    // one.
    if (this.hasSettingsOf(other)) return;
    this.track(info);
    this.copySettings(other);
  }

  /**
   * Tells whether two sections would look the same, headers and footers aside. Sizes and margins
   * may differ slightly, while the records are asked through their own Is_Equal.
   */
  private hasSettingsOf(other: SectPr): boolean {
    // Files round lengths.
    const isNear = (first: number, second: number): boolean => Math.abs(first - second) < shownTolerance;
    // A record that is absent on both sides counts as the same; one that is absent on just one
    // side does not.
    const isSame = (own: WordRecord | undefined, given: WordRecord | undefined): boolean =>
      own ? own.Is_Equal(given) : !given;
    return (
      this.Type === other.Type &&
      this.TitlePage === other.TitlePage &&
      this.GutterRTL === other.GutterRTL &&
      this.PageSize.Orient === other.PageSize.Orient &&
      isNear(this.PageSize.W, other.PageSize.W) &&
      isNear(this.PageSize.H, other.PageSize.H) &&
      margins.every((margin) => isNear(this.PageMargins[margin], other.PageMargins[margin])) &&
      records.every((record) => isSame(this[record], other[record]))
    );
  }

  // Kind

  Get_Type(): number {
    return this.Type;
  }
  GetType(): number {
    return this.Type;
  }
  Set_Type(type: number): void {
    this.change(changes.CChangesSectionType, this.Type, type);
  }
  Get_TitlePage(): boolean {
    return this.TitlePage;
  }
  Set_TitlePage(isDifferent: boolean): void {
    this.change(changes.CChangesSectionTitlePage, this.TitlePage, isDifferent);
  }

  // The page

  /** The page on which the section is laid out at the moment: its own, unless the text flows in the window. */
  private get shown(): SectPr {
    // Falls back to the section itself when there is no document, no layout or no substitute.
    // Setters do not go through here, so edits reach the section's own values even while another
    // page is shown.
    return this.LogicDocument?.Layout?.CheckSectPr(this) ?? this;
  }

  GetPageWidth(): number {
    return this.shown.PageSize.W;
  }
  GetPageHeight(): number {
    return this.shown.PageSize.H;
  }
  SetPageSize(width: number, height: number): void {
    // The exact comparison is made here because the two objects passed on are new and would never
    // be found equal. Width and height go into one change.
    const { W, H } = this.PageSize;
    if (W !== width || H !== height) this.change(changes.CChangesSectionPageSize, { W, H }, { W: width, H: height });
  }
  Compare_PageSize(other: SectPr): boolean {
    // Orientation plays no part, only the two lengths.
    return !differs(this.PageSize.W, other.PageSize.W) && !differs(this.PageSize.H, other.PageSize.H);
  }

  GetOrientation(): number {
    return this.PageSize.Orient;
  }

  /** Turns the page. With `isApplySize` its size and margins turn along. */
  SetOrientation(orientation: number, isApplySize: boolean): void {
    // Does nothing when the page already stands this way, so a repeated call cannot swap width and
    // height back.
    if (this.PageSize.Orient === orientation) return;
    this.change(changes.CChangesSectionPageOrient, this.PageSize.Orient, orientation);
    if (!isApplySize) return;
    this.SetPageSize(this.PageSize.H, this.PageSize.W);
    // The margins move round with the paper. Left 30, top 20, right 15 and bottom 10 become left
    // 10, top 30, right 20 and bottom 15 in landscape; turning back to portrait gives the first
    // four again.
    const { Left, Top, Right, Bottom } = this.PageMargins;
    if (orientation === c_oKwePageOrientation.PagePortrait) this.SetPageMargins(Top, Right, Bottom, Left);
    else this.SetPageMargins(Bottom, Left, Top, Right);
  }

  GetPageMarginLeft(): number {
    return this.PageMargins.Left;
  }
  GetPageMarginTop(): number {
    return this.PageMargins.Top;
  }
  GetPageMarginRight(): number {
    return this.PageMargins.Right;
  }
  GetPageMarginBottom(): number {
    return this.PageMargins.Bottom;
  }

  /** An absent margin stays. */
  SetPageMargins(left?: Maybe<number>, top?: Maybe<number>, right?: Maybe<number>, bottom?: Maybe<number>): void {
    const { Left, Top, Right, Bottom } = this.PageMargins;
    const old = { L: Left, T: Top, R: Right, B: Bottom };
    // An absent side takes its present value, while a margin of 0 is kept as given. All four go
    // into a single change if at least one of them differs by more than the tolerance.
    const value = { L: left ?? Left, T: top ?? Top, R: right ?? Right, B: bottom ?? Bottom };
    if ((['L', 'T', 'R', 'B'] as const).some((side) => differs(old[side], value[side])))
      this.change(changes.CChangesSectionPageMargins, old, value);
  }

  /** From the edge of the page to the header. */
  GetPageMarginHeader(): number {
    return this.PageMargins.Header;
  }
  SetPageMarginHeader(distance: number): void {
    this.change(changes.CChangesSectionPageMarginHeader, this.PageMargins.Header, distance);
  }
  GetPageMarginFooter(): number {
    return this.PageMargins.Footer;
  }
  SetPageMarginFooter(distance: number): void {
    this.change(changes.CChangesSectionPageMarginFooter, this.PageMargins.Footer, distance);
  }
  GetGutter(): number {
    return this.PageMargins.Gutter;
  }
  SetGutter(width: number): void {
    this.change(changes.CChangesSectionGutter, this.PageMargins.Gutter, width);
  }
  IsGutterRTL(): boolean {
    return this.GutterRTL;
  }
  SetGutterRTL(isRight: boolean): void {
    this.change(changes.CChangesSectionGutterRTL, this.GutterRTL, isRight);
  }

  /**
   * Where text stands on a page: pages count from 0, and with mirrored margins those on the left are turned over.
   * Margins below nothing are as wide as the others, but no header or footer moves them.
   */
  GetContentFrame(page: number): PageFrame {
    const { shown } = this;
    // A substitute page works out the frame with its own margins and gutter. The call ends at a
    // section for which the layout names no other.
    if (shown !== this) return shown.GetContentFrame(page);
    const { W, H } = this.PageSize;
    const { Left, Top, Right, Bottom } = this.PageMargins;
    const { LogicDocument: document } = this;
    // Both are needed: the document has to mirror its margins and this page has to be a left-hand
    // one.
    const isMirrored = document?.IsMirrorMargins() === true && document.isLeftHandPage(page);
    const frame = {
      Left: isMirrored ? Right : Left,
      Top: Math.abs(Top),
      Right: W - (isMirrored ? Left : Right),
      Bottom: H - Math.abs(Bottom),
    };
    const gutter = this.GetGutter();
    // A gutter of next to nothing, or a negative one, is ignored.
    if (gutter > tolerance) {
      // A gutter at the top ignores the sides. Otherwise it follows the mirroring: with width 210,
      // left 30, right 15 and gutter 10, text runs from 40 to 195 on a normal page and from 15 to
      // 170 on a mirrored one. GutterRTL puts it on the opposite side in both cases.
      if (this.LogicDocument?.IsGutterAtTop()) frame.Top += gutter;
      else if (isMirrored === this.GutterRTL) frame.Left += gutter;
      else frame.Right -= gutter;
    }
    return frame;
  }

  GetContentFrameWidth(): number {
    // Page 0 can stand for all pages, since mirroring only swaps the side margins and moves the
    // gutter across. In the example above the width is 155 either way.
    const { Left, Right } = this.GetContentFrame(0);
    return Right < Left ? leastWidth : Right - Left;
  }
  GetContentFrameHeight(): number {
    const { Top, Bottom } = this.GetContentFrame(0);
    // Unlike the width, a height without room becomes 0.
    return Math.max(0, Bottom - Top);
  }

  // Page borders

  private setBorder(side: keyof typeof changes.borderChanges, border: CDocumentBorder): void {
    this.change(changes.borderChanges[side], this.Borders[side], border);
  }
  Set_Borders_Top(border: CDocumentBorder): void {
    this.setBorder('Top', border);
  }
  Set_Borders_Left(border: CDocumentBorder): void {
    this.setBorder('Left', border);
  }
  Set_Borders_Right(border: CDocumentBorder): void {
    this.setBorder('Right', border);
  }
  Set_Borders_Bottom(border: CDocumentBorder): void {
    this.setBorder('Bottom', border);
  }
  Set_Borders_Display(display: number): void {
    this.change(changes.CChangesSectionBordersDisplay, this.Borders.Display, display);
  }
  SetBordersOffsetFrom(from: number): void {
    this.change(changes.CChangesSectionBordersOffsetFrom, this.Borders.OffsetFrom, from);
  }
  Set_Borders_ZOrder(order: number): void {
    this.change(changes.CChangesSectionBordersZOrder, this.Borders.ZOrder, order);
  }

  // Headers and footers

  setSlot(slot: changes.HeaderFooterSlot, value: Maybe<HeaderFooter>): void {
    // Uses set and not change, so replacing a header or footer takes no snapshot. Undefined
    // becomes null, the form an empty place has, and clearing an empty place is then no change.
    this.set(changes.slotChanges[slot], this[slot], value ?? null);
  }
  Get_Header_First(): HeaderFooter | null {
    return this.HeaderFirst;
  }
  Get_Header_Even(): HeaderFooter | null {
    return this.HeaderEven;
  }
  Get_Header_Default(): HeaderFooter | null {
    return this.HeaderDefault;
  }
  Get_Footer_First(): HeaderFooter | null {
    return this.FooterFirst;
  }
  Get_Footer_Even(): HeaderFooter | null {
    return this.FooterEven;
  }
  Get_Footer_Default(): HeaderFooter | null {
    return this.FooterDefault;
  }
  Set_Header_First(header: Maybe<HeaderFooter>): void {
    this.setSlot('HeaderFirst', header);
  }
  Set_Header_Even(header: Maybe<HeaderFooter>): void {
    this.setSlot('HeaderEven', header);
  }
  Set_Header_Default(header: Maybe<HeaderFooter>): void {
    this.setSlot('HeaderDefault', header);
  }
  Set_Footer_First(footer: Maybe<HeaderFooter>): void {
    this.setSlot('FooterFirst', footer);
  }
  Set_Footer_Even(footer: Maybe<HeaderFooter>): void {
    this.setSlot('FooterEven', footer);
  }
  Set_Footer_Default(footer: Maybe<HeaderFooter>): void {
    this.setSlot('FooterDefault', footer);
  }

  Set_HdrFtr(isHeader: boolean, isFirst: boolean, isEven: boolean, headerFooter: Maybe<HeaderFooter>): void {
    this.setSlot(slotOf(isHeader, isFirst, isEven), headerFooter);
  }
  GetHdrFtr(isHeader: boolean, isFirst: boolean, isEven: boolean): HeaderFooter | null {
    return this[slotOf(isHeader, isFirst, isEven)];
  }

  /** In which place a header or footer stands; null when it is not of this section. */
  GetHdrFtrInfo(headerFooter: HeaderFooter): { Header: boolean; First: boolean; Even: boolean } | null {
    // Finds the first place that holds this very object. A default header or footer is reported
    // with both First and Even false.
    const slot = slotsInOrder.find((name) => this[name] === headerFooter);
    if (!slot) return null;
    return { Header: slot.startsWith('Header'), First: slot.endsWith('First'), Even: slot.endsWith('Even') };
  }

  GetAllHdrFtrs(into: HeaderFooter[] = []): HeaderFooter[] {
    // Appends to the given list, so one list can gather those of several sections. An object that
    // stands in two places is added twice.
    for (const slot of slotsInOrder) if (this[slot]) into.push(this[slot]);
    return into;
  }
  IsAllHdrFtrNull(): boolean {
    return slotsInOrder.every((slot) => !this[slot]);
  }
  RemoveAllHdrFtr(): void {
    for (const slot of slotsInOrder) this.setSlot(slot, null);
  }
  RemoveEmptyHdrFtrs(): void {
    // Clears a place only if its content has no elements at all. Places that are already null are
    // passed over.
    for (const slot of slotsInOrder) if (this[slot]?.Content.GetElementsCount() === 0) this.setSlot(slot, null);
  }
  RemoveHeader(headerFooter: Maybe<HeaderFooter>): void {
    // Empties one place per call, even if the same object also stands in another.
    const slot = headerFooter && slotsByUse.find((name) => this[name] === headerFooter);
    if (slot) this.setSlot(slot, null);
  }

  // Page numbers

  /** -1 where the numbers run on from the section before. */
  GetPageNumStart(): number {
    return this.PageNumType.Start;
  }
  SetPageNumStart(start: Maybe<number>): void {
    // Only an absent start means that numbers run on; 0 is kept as a real start.
    this.change(changes.CChangesSectionPageNumStart, this.PageNumType.Start, start ?? continuedNumbering);
  }
  GetPageNumFormat(): number {
    return this.PageNumType.Format;
  }
  SetPageNumFormat(format: Maybe<number>): void {
    this.change(changes.CChangesSectionPageNumFormat, this.PageNumType.Format, format ?? c_oKweNumberingFormat.Decimal);
    // Comes after the change, because it reads the format from the section.
    this.CheckPageNumSymbols();
  }
  GetPageNumChapStyle(): number | undefined {
    return this.PageNumType.ChapStyle;
  }
  SetPageNumChapStyle(level: Maybe<number>): void {
    this.change(changes.CChangesSectionPageNumChapStyle, this.PageNumType.ChapStyle, level ?? undefined);
  }
  GetPageNumChapSep(): number | undefined {
    return this.PageNumType.ChapSep;
  }
  SetPageNumChapSep(separator: Maybe<number>): void {
    this.change(changes.CChangesSectionPageNumChapSep, this.PageNumType.ChapSep, separator ?? undefined);
  }

  /** Layout writes page numbers that stand in no text yet: fonts for their signs must be there before. */
  CheckPageNumSymbols(): void {
    if (!IsCheckSymbols) return;
    const { Format } = this.PageNumType;
    // Digits are included for every format. For others than decimal, the numbers 1 to 100 are
    // written out in that format and their signs are added; repeated signs are not filtered out
    // here.
    let signs = '0123456789';
    if (Format !== c_oKweNumberingFormat.Decimal)
      for (let number = 1; number <= 100; number++)
        signs += (KweCommon as unknown as NumberFormats).IntToNumberFormat(number, Format);
    FontPickerByCharacter.getFontsByString(signs);
  }

  // Columns

  GetColumnCount(): number {
    return this.shown.Columns.GetCount();
  }
  IsEqualColumnWidth(): boolean {
    return this.Columns.EqualWidth;
  }
  GetColumnWidth(index: number): number {
    const { Columns } = this.shown;
    // Equal widths are worked out from the frame of the shown page, so they follow its margins and
    // gutter. With unequal columns the stored width counts: an index without an entry gives 0, and
    // an empty list makes one column of the full width.
    if (Columns.EqualWidth) return Columns.GetEqual(this.GetContentFrameWidth()).W;
    return Columns.Cols.length ? (Columns.Cols[index]?.W ?? 0) : this.GetContentFrameWidth();
  }
  GetColumnSpace(index: number): number {
    const { Columns } = this.shown;
    return Columns.EqualWidth ? Columns.GetEqual(this.GetContentFrameWidth()).Space : (Columns.Cols[index]?.Space ?? 0);
  }
  Get_ColumnsSep(): boolean {
    return this.shown.Columns.Sep;
  }
  Set_Columns_EqualWidth(isEqual: boolean): void {
    this.change(changes.CChangesSectionColumnsEqualWidth, this.Columns.EqualWidth, isEqual);
  }
  Set_Columns_Num(count: number): void {
    this.change(changes.CChangesSectionColumnsNum, this.Columns.Num, count);
  }
  Set_Columns_Space(space: number): void {
    this.change(changes.CChangesSectionColumnsSpace, this.Columns.Space, space);
  }
  Set_Columns_Sep(hasLine: boolean): void {
    this.change(changes.CChangesSectionColumnsSep, this.Columns.Sep, hasLine);
  }
  Set_Columns_Col(index: number, width: number, space: number): void {
    // Works on copies, because the present array is passed on as the old value. Altering it in
    // place would change that as well, and the identity test would then find no difference.
    const columns = this.Columns.Cols.map((column) => column.Copy());
    // Fills the gap up to the index with new columns. On an empty list, index 2 adds three of
    // them, and the third is replaced on the next line.
    while (columns.length <= index) columns.push(new SectionColumn());
    columns[index] = SectionColumn.of(width, space);
    this.Set_Columns_Cols(columns);
  }
  Set_Columns_Cols(columns: SectionColumn[]): void {
    // Compares only the array object, so a new array is recorded even when its columns are equal
    // to the old ones.
    this.change(changes.CChangesSectionColumnsSetCols, this.Columns.Cols, columns);
  }

  /** The frame of text and its columns by the margins alone, without gutter and mirrored margins. */
  Get_LayoutInfo(): SectionLayoutInfo {
    const { Columns } = this;
    const { W, H } = this.PageSize;
    const { Left, Top, Right, Bottom } = this.PageMargins;
    const width = W - Left - Right;
    const info = new SectionLayoutInfo(Left, Top, W - Right, H - Bottom);
    // When the side margins are wider than the page, the columns are shared out over the least
    // width instead of a negative one.
    const equal = Columns.GetEqual(width < 0 ? leastWidth : width);
    const lone = SectionColumn.of(loneColumnWidth, 0);
    // Columns are laid from the left margin on. With left 30, a column of 50 with space 10 and one
    // of 80 give 30 to 80 and 90 to 170.
    let x = Left;
    for (let i = 0; i < Columns.GetCount(); i++) {
      const column = Columns.EqualWidth ? equal : (Columns.Cols[i] ?? lone);
      info.Columns.push(new SectionLayoutColumnInfo(x, x + column.W));
      x += column.W + column.Space;
    }
    return info;
  }

  /** Takes the columns of the dialog. Those that reach out of the text are cut; the last one fills what is left. */
  SetColumnProps(props: CDocumentColumnsProps): void {
    const isEqual = props.get_EqualWidth();
    this.Set_Columns_EqualWidth(isEqual);
    if (isEqual) {
      this.Set_Columns_Num(props.get_Num());
      this.Set_Columns_Space(props.get_Space());
    } else {
      // Read once before the loop, so all columns are fitted to the same width of text.
      const frame = this.GetContentFrameWidth();
      const count = props.get_ColsCount();
      const columns: SectionColumn[] = [];
      let end = 0;
      for (let i = 0; i < count; i++) {
        // A column starts after the one before and its space; the first starts at 0. If that is at
        // or past the edge of the text, this column and those after it are dropped.
        const start = end + (columns.at(-1)?.Space ?? 0);
        if (start > frame - tolerance) break;
        const given = props.get_Col(i)!;
        // In a frame of 160, a first column of 100 with space 10 leaves the second to start at
        // 110, so a given width of 80 is cut to 50.
        columns.push(SectionColumn.of(Math.min(given.get_W(), frame - start), given.get_Space()));
        end = start + columns.at(-1)!.W;
      }
      // If the second column of that example were only 30 wide, the columns would end at 140, and
      // the 20 left over would widen it to 50. Without a single column there is nothing to widen.
      if (columns.length && end < frame - tolerance) columns.at(-1)!.W += frame - end;
      this.Set_Columns_Cols(columns);
      this.Set_Columns_Num(count);
    }
    this.Set_Columns_Sep(props.get_Sep());
  }

  IsEqualColumnProps(props: CDocumentColumnsProps): boolean {
    const { Sep, EqualWidth, Num, Space, Cols } = this.Columns;
    if (props.get_Sep() !== Sep || props.get_EqualWidth() !== EqualWidth) return false;
    const isShownSame = (first: number, second: number): boolean => Math.abs(first - second) <= shownTolerance;
    // Equal columns are settled by count and space; their widths follow from those and need no
    // comparison.
    if (EqualWidth) return props.get_Num() === Num && isShownSame(props.get_Space(), Space);
    return (
      props.get_ColsCount() === this.GetColumnCount() &&
      Cols.every((column, i) => {
        // A column that the dialog does not have makes the two unequal.
        const given = props.get_Col(i);
        return given !== undefined && isShownSame(given.get_W(), column.W) && given.get_Space() === column.Space;
      })
    );
  }

  // Notes. What a section leaves open, the document says.

  private footnotes<Name extends keyof typeof changes.footnoteChanges>(name: Name): number {
    // The section's own value comes first, then the document's, then the default. Only null and
    // undefined pass the question on, so a stored 0 holds.
    return this.FootnotePr[name] ?? this.LogicDocument?.Footnotes?.FootnotePr?.[name] ?? defaultFootnotePr[name]!;
  }
  private endnotes<Name extends keyof typeof changes.endnoteChanges>(name: Name): number {
    return this.EndnotePr[name] ?? this.LogicDocument?.Endnotes?.EndnotePr?.[name] ?? defaultEndnotePr[name]!;
  }
  GetFootnotePos(): number {
    return this.footnotes('Pos');
  }
  GetFootnoteNumFormat(): number {
    return this.footnotes('NumFormat');
  }
  GetFootnoteNumStart(): number {
    return this.footnotes('NumStart');
  }
  GetFootnoteNumRestart(): number {
    return this.footnotes('NumRestart');
  }
  SetFootnotePos(place: Maybe<number>): void {
    // Null becomes undefined, which leaves the field open again so that the document's value shows
    // through. The other note setters do the same.
    this.change(changes.footnoteChanges.Pos, this.FootnotePr.Pos, place ?? undefined);
  }
  SetFootnoteNumFormat(format: Maybe<number>): void {
    this.change(changes.footnoteChanges.NumFormat, this.FootnotePr.NumFormat, format ?? undefined);
  }
  SetFootnoteNumStart(start: Maybe<number>): void {
    this.change(changes.footnoteChanges.NumStart, this.FootnotePr.NumStart, start ?? undefined);
  }
  SetFootnoteNumRestart(restart: Maybe<number>): void {
    this.change(changes.footnoteChanges.NumRestart, this.FootnotePr.NumRestart, restart ?? undefined);
  }
  GetEndnoteNumFormat(): number {
    return this.endnotes('NumFormat');
  }
  GetEndnoteNumStart(): number {
    return this.endnotes('NumStart');
  }
  GetEndnoteNumRestart(): number {
    return this.endnotes('NumRestart');
  }
  SetEndnotePos(place: Maybe<number>): void {
    this.change(changes.endnoteChanges.Pos, this.EndnotePr.Pos, place ?? undefined);
  }
  SetEndnoteNumFormat(format: Maybe<number>): void {
    this.change(changes.endnoteChanges.NumFormat, this.EndnotePr.NumFormat, format ?? undefined);
  }
  SetEndnoteNumStart(start: Maybe<number>): void {
    this.change(changes.endnoteChanges.NumStart, this.EndnotePr.NumStart, start ?? undefined);
  }
  SetEndnoteNumRestart(restart: Maybe<number>): void {
    this.change(changes.endnoteChanges.NumRestart, this.EndnotePr.NumRestart, restart ?? undefined);
  }

  // Line numbers

  HaveLineNumbers(): boolean {
    return this.LnNumType !== undefined;
  }
  GetLineNumbers(): SectionLnNumType | undefined {
    return this.LnNumType;
  }
  GetLineNumbersCountBy(): number {
    // Without line numbering this and the next getters still answer, with a step of 1, no
    // distance, a start of 0 and a restart on each new page. HaveLineNumbers tells whether
    // numbering is on.
    return this.LnNumType?.CountBy ?? 1;
  }
  GetLineNumbersDistance(): number | undefined {
    return this.LnNumType?.Distance;
  }
  GetLineNumbersStart(): number {
    return this.LnNumType?.Start ?? 0;
  }
  GetLineNumbersRestart(): number {
    return this.LnNumType?.Restart ?? c_oKweLineNumberRestartType.NewPage;
  }
  SetLineNumbers(countBy?: number, distance?: number, start?: number, restart?: number): void {
    const value = new SectionLnNumType(countBy, distance, start, restart);
    // The record is newly built, so it is compared by content here; the identity test in change
    // would let equal settings through as a change.
    if (!value.Is_Equal(this.LnNumType)) this.change(changes.CChangesSectionLnNumType, this.LnNumType, value);
  }
  RemoveLineNumbers(): void {
    this.change(changes.CChangesSectionLnNumType, this.LnNumType, undefined);
  }

  // Layout after changes

  Refresh_RecalcData(change: CChangesBase): void {
    const sections = this.LogicDocument?.SectionsInfo;
    const index = sections?.Find(this) ?? -1;
    // A section that does not stand in the document, such as a snapshot, needs no layout.
    if (!sections || index === -1) return;
    const { Type } = change;
    if (Type === historyitem_Section_LnNumType) {
      // Line numbers have their own entry in the recalculation data, so the section is not
      // refreshed and the document is not told of a section change.
      History.AddLineNumbersToRecalculateData();
      return;
    }
    const inherited =
      Type === historyitem_Section_Header_First
        ? 'HeaderFirst'
        : Type === historyitem_Section_Footer_First
          ? 'FooterFirst'
          : null;
    if (inherited && !this.TitlePage) {
      // Nothing shows here, but it does in later sections that have none of their own.
      for (let i = index + 1; i < sections.GetSectionsCount(); i++) {
        const section = sections.GetSectPrByIndex(i)!;
        // A section with its own header or footer ends the search, as later ones take theirs from
        // it. If section 0 changes, 1 and 2 have none, only 2 has a title page and 3 has its own,
        // then just section 2 is refreshed.
        if (section[inherited]) break;
        if (section.TitlePage) this.refreshSection(i);
      }
    } else this.refreshSection(index);
    this.LogicDocument?.On_SectionChange(this);
  }

  private refreshSection(index: number): void {
    // The first section begins with the document, so there is no end paragraph before it to start
    // from.
    if (index === 0) {
      this.LogicDocument?.Refresh_RecalcData2(0, 0);
      return;
    }
    // Any other section begins after the paragraph that ends the one before it: for index 2 that
    // is the end paragraph of section 1. If nothing follows that paragraph, the refresh starts at
    // the paragraph itself.
    const end = this.LogicDocument?.SectionsInfo.GetEndParagraph(index - 1);
    (end?.Get_DocumentNext() ?? end)?.Refresh_RecalcData2(0);
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    // Read_FromBinary2 starts at the Id, so whoever reads this must have taken the type number off
    // before. From there on both methods have to keep the same fields in the same order and
    // widths, or all later values are read from the wrong place.
    writer.WriteLong(historyitem_type_Section);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.LogicDocument?.Get_Id() ?? '');
    this.PageSize.Write_ToBinary(writer);
    this.PageMargins.Write_ToBinary(writer);
    // Goes out as a single byte, so the kind of section has to stay within 0 to 255.
    writer.WriteByte(this.Type);
    this.Borders.Write_ToBinary(writer);
    this.PageNumType.Write_ToBinary(writer);
    this.Columns.Write_ToBinary(writer);
    this.FootnotePr.WriteToBinary(writer);
    writer.WriteBool(this.GutterRTL);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    // Values are put straight into the fields, past the setters, so reading a section does not
    // record its kind or gutter side as edits. The document is looked up by its Id, and the
    // records are filled in place.
    this.Id = reader.GetString2();
    this.LogicDocument = g_oTableId.Get_ById<SectionDocument>(reader.GetString2());
    this.PageSize.Read_FromBinary(reader);
    this.PageMargins.Read_FromBinary(reader);
    this.Type = reader.GetByte();
    this.Borders.Read_FromBinary(reader);
    this.PageNumType.Read_FromBinary(reader);
    this.Columns.Read_FromBinary(reader);
    this.FootnotePr.ReadFromBinary(reader);
    this.GutterRTL = reader.GetBool();
  }
}
// Makes a section without a document under the type number that Write_ToBinary2 puts first;
// Read_FromBinary2 can then give it its Id and its document.
registerObjectClass(historyitem_type_Section, () => new SectPr());

/** The numbering adds this to the shared services when an editor starts. */
interface NumberFormats {
  /**
   * CheckPageNumSymbols calls this through a cast and needs only the signs in the text it returns.
   */
  IntToNumberFormat(value: number, format: number): string;
}
