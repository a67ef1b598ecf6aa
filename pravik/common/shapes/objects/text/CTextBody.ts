/*
 * Holds the text of a drawing together with the properties that say how it stands, and links the
 * text to whatever it stands in. Changes of its properties, content or parent are recorded, and
 * the handlers mark the compiled properties as stale and ask the owner for a new layout. The
 * compiled properties are built on demand from defaults, placeholders and the body's own values.
 * Questions from the text about styles, theme or pages are passed on to the parent, with a
 * fallback when it has no answer. The measuring methods lay the content out anew and leave it in
 * that state.
 */
import type { StyleSource } from '../../../../word/document/documentServices.ts';
import {
  nVertTTeaVert,
  nVertTTmongolianVert,
  text_fit_NormAuto,
} from '../../../base/codes/binary/presentationBinary.ts';
import {
  historyitem_TextBodySetBodyPr,
  historyitem_TextBodySetContent,
  historyitem_TextBodySetLstStyle,
  historyitem_TextBodySetParent,
  historyitem_TextBodySetRoom,
} from '../../../base/codes/historyItems.ts';
import { historyitem_type_TextBody } from '../../../base/codes/objectTypes.ts';
import { align_Center, align_Left } from '../../../base/codes/textFormatting.ts';
import { editor, History } from '../../../base/globals.ts';
import { registerObjectClass } from '../../../base/ids/objectClasses.ts';
import { bool } from '../../../base/records/kinds.ts';
import type { ObjectWithId } from '../../../base/services.ts';
import { CBaseObject } from '../../../format/base/CBaseObject.ts';
import { RecordedFields, type RecordedMembers, recorded } from '../../../format/base/recordedFields.ts';
import { bodyPr, CBodyPr } from '../../../format/text/CBodyPr.ts';
import { textListStyle } from '../../../format/text/TextListStyle.ts';
import type { CGraphicsBase } from '../../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../../graphics/CMatrix.ts';
import type { CChangesBase } from '../../../history/changes/CChangesBase.ts';
import { propertyChange } from '../../../history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../../history/changes/objectKinds.ts';
import { ExecuteNoHistory } from '../../../history/ExecuteNoHistory.ts';
import type { TextRect } from '../../geometry/Geometry.ts';
import type { CGraphicObjectBase } from '../CGraphicObjectBase.ts';
import type { CGroupShape } from '../CGroupShape.ts';
import { CDrawingDocContent } from './CDrawingDocContent.ts';
import { dropCompiledPr, ownTextStyles } from './textStyles.ts';

const endlessHeight = 20_000;
/**
 * A measured width is never less than this, so an empty text does not give 0.
 */
const least = 0.01;

/** What a text body asks of the shape, the title or the label that it stands in. */
interface TextBodyOwner {
  readonly extX?: number;
  readonly extY?: number;
  readonly transform?: CMatrix;
  bCheckAutoFitFlag?: boolean;
  readonly recalcInfo?: {
    recalculateContent: boolean;
    recalculateContent2: boolean;
    recalculateTransformText: boolean;
  };
  recalcText?(): void;
  addToRecalculate?(): void;
  onChartInternalUpdate?(): void;
  getKeeper?(): CGroupShape | null;
  isPlaceholder?(): boolean;
  getHierarchy?(): readonly (object | null)[];
  getTextRect?(): TextRect<number>;
  getStyles?(level?: number): { styles: StyleSource; lastId: string | null };
}

/**
 * Each entry joins a kind of history change, a kind of value and the name of the method to call
 * when the value changes.
 */
const table = {
  /** How the text stands; what is unset comes from the placeholders. */
  bodyPr: recorded(historyitem_TextBodySetBodyPr, bodyPr, 'handleBodyPr'),
  lstStyle: recorded(historyitem_TextBodySetLstStyle, textListStyle, 'handleLstStyle'),
};
const fields = new RecordedFields(table);

/**
 * Undo and redo put the content in through `takeContent`, which records nothing; a missing content
 * leaves the present one in place.
 */
const CChangesTextBodyContent = propertyChange(
  historyitem_TextBodySetContent,
  objectById<CDrawingDocContent>(),
  (body: CTextBody, content) => {
    if (content) body.takeContent(content);
  },
);
/** Changes nothing itself: who makes it, hears of it or takes it back fits the text anew. */
const CChangesTextBodyRoom = propertyChange(historyitem_TextBodySetRoom, bool, (_body: CTextBody) => undefined);
const CChangesTextBodyParent = propertyChange(
  historyitem_TextBodySetParent,
  objectById<ObjectWithId>(),
  (body: CTextBody, parent) => {
    body.parent = (parent as TextBodyOwner | undefined) ?? null;
  },
);
/**
 * The history can refer only to objects with an id; any other parent is recorded as none.
 */
const withId = (object: object | null): ObjectWithId | null =>
  object && 'Get_Id' in object ? (object as ObjectWithId) : null;

/**
 * Declares the recorded properties and their setters to the type checker. They exist at run time
 * because `addSetters` puts them on the prototype below the class.
 */
export interface CTextBody extends RecordedMembers<typeof table> {}

/** The text of a shape on a slide or a sheet, of a part of a chart, or of a point of a diagram. */
export class CTextBody extends CBaseObject {
  declare parent: TextBodyOwner | null;
  content: CDrawingDocContent;
  /**
   * Built when first asked for and then kept; the flag in `recalcInfo` says when it is out of
   * date.
   */
  compiledBodyPr: CBodyPr | null = null;
  recalcInfo = { recalculateBodyPr: true };
  /** Whether a text fitted on one line, and how wide it was. */
  bFit = true;
  /**
   * Null when the text had to be cut, or before it has been measured.
   */
  fitWidth: number | null = null;

  constructor() {
    super();
    fields.unset(this);
    this.content = new CDrawingDocContent(this);
  }

  override getObjectType(): number {
    return historyitem_type_TextBody;
  }

  override setParent(parent: object | null): void {
    // The parent is set even where the history takes no changes; only the record is left out.
    if (History.CanAddChanges()) History.Add(new CChangesTextBodyParent(this, withId(this.parent), withId(parent)));
    this.parent = parent;
  }

  /**
   * The recorded way to exchange the content. `takeContent` does the same without a record, for
   * undo and for callers that need none.
   */
  setContent(content: CDrawingDocContent): void {
    if (History.CanAddChanges()) History.Add(new CChangesTextBodyContent(this, this.content, content));
    this.takeContent(content);
  }

  takeContent(content: CDrawingDocContent): void {
    this.content = content;
    // The content finds its columns, styles and theme through this link, so it must be set
    // together with the field.
    content.Parent = this;
  }

  SetDocumentContent(content: object): void {
    this.takeContent(content as CDrawingDocContent);
  }

  // Changes

  /** The text has other room by what isn't its own: by another outline of its shape. */
  noteRoom(): void {
    if (History.CanAddChanges()) History.Add(new CChangesTextBodyRoom(this, false, true));
  }

  handleBodyPr(): void {
    // The flag comes first: whatever the parent does next may ask for the compiled properties and
    // must not get the old ones.
    this.recalcInfo.recalculateBodyPr = true;
    this.parent?.recalcText?.();
    if (this.parent?.recalcInfo) {
      // Only an owner that keeps track of its own layout has the compiled text properties dropped
      // and is queued for recalculation.
      this.dropCompiledText();
      this.parent.addToRecalculate?.();
    }
    this.parent?.onChartInternalUpdate?.();
    // A drawing inside a group-like keeper reports the change there too, as its details may be
    // kept by that keeper.
    this.parent?.getKeeper?.()?.handleMemberDetails(this.parent as CGraphicObjectBase);
  }

  handleLstStyle(): void {
    this.dropCompiledText();
  }

  dropCompiledText(): void {
    dropCompiledPr(this.content);
  }

  Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
    // Runs when a change is made or taken back. Owners that track their layout are queued, and the
    // text is fitted again except when only the parent has changed.
    if (this.parent?.recalcInfo) {
      this.parent.recalcText?.();
      this.parent.addToRecalculate?.();
      // Whose the text is makes it no longer.
      if (change.Type !== historyitem_TextBodySetParent) this.parent.bCheckAutoFitFlag = true;
    }
    fields.refresh(this, change);
  }

  Refresh_RecalcData2(index: number, page: number): void {
    (this.parent as { Refresh_RecalcData2?(index: number, page: number): void } | null)?.Refresh_RecalcData2?.(
      index,
      page,
    );
  }

  // Body properties

  recalculateBodyPr(): void {
    // The compiled properties are derived from recorded ones, so building them must not add
    // changes of its own.
    ExecuteNoHistory(
      () => {
        // The same object is filled again each time, so whoever keeps a result of
        // `getCompiledBodyPr` sees it change. Take a duplicate to hold on to the values.
        this.compiledBodyPr ??= new CBodyPr();
        this.compiledBodyPr.setDefault();
        const placeholders = this.parent?.isPlaceholder?.() ? (this.parent.getHierarchy?.() ?? []) : [];
        // Merged from the end of the list to its start, so an earlier placeholder wins over a
        // later one, and the body's own values win over both. With left insets of 3 in the first
        // holder and 5 in the second, and none of its own, the text gets 3.
        for (const holder of placeholders.toReversed())
          this.compiledBodyPr.merge((holder as { txBody?: CTextBody | null } | null)?.txBody?.bodyPr);
        this.compiledBodyPr.merge(this.bodyPr);
      },
      this,
      [],
    );
    this.recalcInfo.recalculateBodyPr = false;
  }

  getCompiledBodyPr(): CBodyPr {
    // Callers don't have to recalculate first: a stale or missing result is made here.
    if (this.recalcInfo.recalculateBodyPr || !this.compiledBodyPr) this.recalculateBodyPr();
    return this.compiledBodyPr!;
  }

  getBodyPr(): CBodyPr {
    return this.getCompiledBodyPr();
  }

  // What the text asks of what it stands in: the body passes it on

  GetAbsolutePage(page: number): number {
    // A parent that knows nothing of pages leaves the number as it is.
    return (this.parent as { GetAbsolutePage?(page: number): number } | null)?.GetAbsolutePage?.(page) ?? page;
  }

  IsUseInDocument(): boolean {
    return (this.parent as { IsUseInDocument?(): boolean } | null)?.IsUseInDocument?.() ?? false;
  }

  Set_CurrentElement(isUpdateStates: boolean, page: number, text: CDrawingDocContent): void {
    (this.parent as Partial<CGraphicObjectBase> | null)?.Set_CurrentElement?.(isUpdateStates, page, text);
  }

  Get_Styles(level = 0): { styles: StyleSource; lastId: string | null } {
    // Without styles from the owner the text falls back to a set of its own, so callers get a
    // result in either case.
    return this.parent?.getStyles?.(level) ?? ownTextStyles();
  }

  Get_Theme(): ReturnType<CDrawingDocContent['Get_Theme']> {
    return (this.parent as Partial<CDrawingDocContent> | null)?.Get_Theme?.() ?? null;
  }

  Get_ColorMap(): ReturnType<CDrawingDocContent['Get_ColorMap']> {
    return (this.parent as Partial<CDrawingDocContent> | null)?.Get_ColorMap?.() ?? null;
  }

  Get_TextBackGroundColor(): ReturnType<CDrawingDocContent['Get_TextBackGroundColor']> {
    return (this.parent as Partial<CDrawingDocContent> | null)?.Get_TextBackGroundColor?.();
  }

  Get_ParentTextTransform(): CMatrix | null {
    return (this.parent as Partial<CDrawingDocContent> | null)?.Get_ParentTextTransform?.() ?? null;
  }

  IsShape(): boolean {
    return true;
  }

  /** Its lines are vertical, and the letters of East Asia stand upright in them. */
  hasUprightLetters(): boolean {
    const { vert } = this.getCompiledBodyPr();
    return vert === nVertTTeaVert || vert === nVertTTmongolianVert;
  }

  /** The text's place on the page, around the middle of its room, as if the shape were not turned. */
  getMargins(): { L: number; T: number; R: number; B: number; textMatrix: CMatrix | undefined } {
    // The box keeps its unturned size and only its middle is moved by the transform. For an owner
    // of 100 by 50 without a text rectangle, the default insets leave 94.92 by 47.46 around 50,
    // 25. If the transform shifts by 10, 20, the result is L 12.54, T 21.27, R 107.46 and B 68.73.
    const { extX = 0, extY = 0, transform } = this.parent ?? {};
    const { l, t, r, b } = this.parent?.getTextRect?.() ?? { l: 0, t: 0, r: extX, b: extY };
    const { lIns = 2.54, tIns = 1.27, rIns = 2.54, bIns = 1.27 } = this.getCompiledBodyPr();
    const [left, top, right, bottom] = [l + lIns, t + tIns, r - rIns, b - bIns];
    const x = (left + right) / 2;
    const y = (top + bottom) / 2;
    const middleX = transform?.TransformPointX(x, y) ?? x;
    const middleY = transform?.TransformPointY(x, y) ?? y;
    const [w, h] = [(right - left) / 2, (bottom - top) / 2];
    return { L: middleX - w, T: middleY - h, R: middleX + w, B: middleY + h, textMatrix: transform };
  }

  draw(graphics: CGraphicsBase): void {
    this.content.Draw(0, graphics);
  }

  // Measures

  /** Puts a text on one line; true when it is not broken there. */
  checkContentFit(text: string): boolean {
    // Replaces the text that was there, so the content afterwards holds the text tried last.
    const { content } = this;
    content.ClearContent(true);
    const paragraph = content.GetFirstParagraph()!;
    if (text) {
      const run = paragraph.createRun();
      run.AddText(text);
      paragraph.AddToContent(0, run);
    }
    // The width is the limit set on the content earlier, so the caller has to give it room first;
    // the height plays no part.
    content.RecalculateContent(content.XLimit, endlessHeight, 0);
    return content.Content.length === 1 && paragraph.Lines.length <= 1;
  }

  /** Puts a text on one line, with dots in place of what is too long. */
  recalculateOneString(text: string): void {
    // The full text is tried first. If it fits, it is already in place and its width is noted.
    this.bFit = this.checkContentFit(text);
    this.fitWidth = this.bFit ? (this.content.GetFirstParagraph()?.Lines[0]?.Ranges[0]?.W ?? 0) : null;
    if (this.bFit) return;
    // The length counts one place for the dots: cutting `Quarter` with 4 gives `Qua...`, and both
    // 0 and 1 give the dots alone.
    const cut = (length: number): string => `${text.slice(0, Math.max(0, length - 1))}...`;
    // Searches by halves between a length taken as fitting and one that does not fit. The upper
    // bound starts at the full length, which has just failed.
    let [low, high] = [0, text.length];
    while (high - low > 1) {
      const middle = Math.round((low + high) / 2);
      if (this.checkContentFit(cut(middle))) low = middle;
      else high = middle;
    }
    // The last trial may have been too long, so the best cut is put in again. If even that breaks,
    // fewer dots are tried and at last nothing; the first that fits stays.
    for (const candidate of [cut(low), '..', '.', '']) if (this.checkContentFit(candidate)) return;
  }

  /**
   * Sets the property directly, without a record, so the compiled paragraph properties have to be
   * refreshed by hand.
   */
  private align(jc: number): void {
    for (const paragraph of this.content.GetAllParagraphs({ All: true })) {
      paragraph.Pr.Jc = jc;
      paragraph.Recalc_CompiledPr();
    }
  }

  /** Lays the text out on lines that nothing breaks. */
  recalculateByMaxWord(): { w: number; h: number } {
    // The width that the text wants unbroken is measured first and then becomes its limit.
    // Centring comes before the layout, since it decides where the lines stand.
    const w = this.content.RecalculateMinMaxContentWidth().Max;
    this.align(align_Center);
    this.content.Reset(0, 0, w, endlessHeight);
    this.content.Recalculate_Page(0, true);
    return { w, h: this.content.GetSummaryHeight() };
  }

  /** The longest line in a width. */
  getMaxContentWidth(maxWidth: number, isLeft = false): number {
    // The content stays laid out at this width, and aligned to the left if that was asked for.
    // Only the first range of each line is measured.
    this.content.Reset(0, 0, maxWidth, endlessHeight);
    if (isLeft) this.align(align_Left);
    this.content.Recalculate_Page(0, true);
    const paragraphs = this.content.GetAllParagraphs({ All: true });
    const widths = paragraphs.flatMap(({ Lines }) => Lines.map(({ Ranges }) => Ranges[0]?.W ?? 0));
    return Math.max(least, ...widths);
  }

  // Copies

  createDuplicate2(): CTextBody {
    const copy = new CTextBody();
    // Carries over the body properties and the list style; the content follows below, as it needs
    // the copy for its parent.
    fields.copy(this, copy);
    // The copied text is no insertion that somebody has to approve.
    const document = editor?.WordControl?.m_oLogicDocument as {
      IsTrackRevisions?(): boolean;
      GetLocalTrackRevisions?(): boolean | null;
      SetLocalTrackRevisions?(isOn: boolean | null): void;
    } | null;
    // Tracking is switched off locally just while the content is copied, and the former local
    // setting, which may be null, is put back afterwards.
    const isTracked = document?.IsTrackRevisions?.() === true;
    const local = document?.GetLocalTrackRevisions?.() ?? null;
    if (isTracked) document?.SetLocalTrackRevisions?.(false);
    copy.setContent(this.content.Copy(copy));
    if (isTracked) document?.SetLocalTrackRevisions?.(local);
    return copy;
  }

  createDuplicate(): CTextBody {
    return this.createDuplicate2();
  }

  /** A text body for each point of the diagram that the shape shows: the paragraphs are dealt out in order. */
  createDuplicateForSmartArt(options: {
    pointContentLength: number;
    lIns?: boolean;
    tIns?: boolean;
    rIns?: boolean;
    bIns?: boolean;
  }): CTextBody[] {
    const { pointContentLength: count } = options;
    const { Content } = this.content;
    // Each point gets the rounded-down share and the last one also takes the rest: 7 paragraphs
    // for 3 points are dealt out as 2, 2 and 3. With fewer paragraphs than points the share is 0,
    // and all of them go to the last point.
    const share = Math.floor(Content.length / count);
    return Array.from({ length: count }, (_, index) => {
      const copy = new CTextBody();
      if (this.bodyPr) copy.setBodyPr(this.bodyPr.createDuplicateForSmartArt(options));
      if (this.lstStyle) copy.setLstStyle(this.lstStyle.createDuplicate());
      // Emptied so that the body holds only the paragraphs dealt to it, which may be none.
      copy.content.Internal_Content_RemoveAll();
      const own = Content.slice(index * share, index === count - 1 ? undefined : (index + 1) * share);
      for (const [at, paragraph] of own.entries())
        copy.content.Internal_Content_Add(at, paragraph.Copy(copy.content), false);
      return copy;
    });
  }
}
// Has to run before any setter such as `setBodyPr` is called, since the class body does not define
// them.
fields.addSetters(CTextBody.prototype);
registerObjectClass(historyitem_type_TextBody, () => new CTextBody());

/** Whether the text must be made to fit again when its body properties change. */
export function CheckNeedRecalcAutoFit(before?: CBodyPr | null, after?: CBodyPr | null): boolean {
  // Two shrunk texts need it only if their font scale or line spacing reduction differs. If just
  // one of them is shrunk the answer is always yes, and if neither is, no; a missing body counts
  // as not shrunk.
  const [first, second] = [before?.textFit, after?.textFit];
  const isShrunk = [first, second].map((fit) => fit?.type === text_fit_NormAuto);
  if (isShrunk[0] && isShrunk[1])
    return first!.lnSpcReduction !== second!.lnSpcReduction || first!.fontScale !== second!.fontScale;
  return isShrunk[0] || isShrunk[1] || false;
}
