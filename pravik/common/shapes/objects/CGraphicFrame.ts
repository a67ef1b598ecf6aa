/*
 * Puts a word-processing table on a slide by wrapping it in a document content whose parent is the
 * frame. The table asks the frame for theme, colours, styles and page, and the frame takes its
 * size from the table's layout. In recalculate the text comes first, then the transform that uses
 * the measured size, then the bounds. Styles compiled for one theme are kept until checkTheme sees
 * another.
 */
import { CDocumentContent } from '../../../word/content/CDocumentContent.ts';
import type { LogicDocument, StyleSource, TopContent } from '../../../word/document/documentServices.ts';
import type { CStyles } from '../../../word/styles/CStyles.ts';
import { CTable } from '../../../word/table/CTable.ts';
import { historyitem_GraphicFrame_NvProps } from '../../base/codes/historyItems.ts';
import { historyitem_type_FrameContent, historyitem_type_GraphicFrame } from '../../base/codes/objectTypes.ts';
import { editor } from '../../base/globals.ts';
import { makeObject, registerObjectClass } from '../../base/ids/objectClasses.ts';
import { fApproxEqual, isRealNumber } from '../../format/base/comparison.ts';
import { ownedObject, RecordedFields, type RecordedMembers, recorded } from '../../format/base/recordedFields.ts';
import type { ClrMap } from '../../format/colors/ClrMap.ts';
import { isInDocument } from '../../format/shape/getParaDrawing.ts';
import { fUpdateLocksValue, LOCKS_MASKS } from '../../format/shape/locks.ts';
import type { UniNvPr } from '../../format/shape/nonVisual.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { giveOwnTableLook } from '../transfer/tables.ts';
import { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import { plainCopy } from './objectTransfer.ts';
import { dropCompiledPr, frameTextStyles } from './text/textStyles.ts';
import type { CCopyObjectProperties, DrawingRenderer } from './types.ts';

/**
 * In millimetres, the height limit for laying out the content; draw paints page 0 alone.
 */
const endlessHeight = 20_000;

const table = { nvGraphicFramePr: recorded(historyitem_GraphicFrame_NvProps, ownedObject<UniNvPr>()) };
const fields = new RecordedFields(table);

/** A text that is a table and nothing else: no paragraph follows it. */
class TableContent extends CDocumentContent {
  protected override get objectType(): number {
    return historyitem_type_FrameContent;
  }
  override canEndWith(): boolean {
    return true;
  }
  /**
   * A content made by the registered factory has no parent yet and gives null here.
   */
  override GetLogicDocument(): LogicDocument | null {
    return this.Parent?.GetLogicDocument?.() ?? null;
  }
}

/** Settings of a table that concern its frame. What is missing stays. */
interface FrameSettings {
  FrameWidth?: number | undefined;
  FrameHeight?: number | undefined;
  FrameX?: number | undefined;
  FrameY?: number | undefined;
  FrameLockAspect?: boolean | undefined;
  /**
   * Applies size and place even where they equal the present ones.
   */
  Force?: boolean;
}

/**
 * Merges with the class below, so that the recorded field and its setter are known to the type
 * checker.
 */
export interface CGraphicFrame extends RecordedMembers<typeof table> {}

/** A table on a slide. It is a table of a text document that takes its looks from the presentation. */
export class CGraphicFrame extends CGraphicObjectBase {
  /** The text that the table is the only element of. */
  content: CDocumentContent;
  transformText = new CMatrix();
  invertTransformText: CMatrix | null = null;
  private compiledTheme: CTheme | null = null;
  /**
   * Filled by level on demand in Get_Styles and emptied by checkTheme.
   */
  private textStyles: { styles: StyleSource; lastId: string | null }[] = [];

  constructor() {
    super();
    fields.unset(this);
    this.content = new TableContent(this, 0, 0, 0, endlessHeight, false, false, true);
  }

  /**
   * Links both ways, since the content reaches the theme and the document through its Parent. No
   * layout is requested here, unlike in setGraphicObject.
   */
  SetDocumentContent(content: CDocumentContent): void {
    this.content = content;
    content.Parent = this;
  }

  /**
   * Looks at the first element alone; null when the content is empty or starts with something
   * else.
   */
  get graphicObject(): CTable | null {
    const [first] = this.content.Content;
    return first instanceof CTable ? first : null;
  }

  setGraphicObject(value: CTable): void {
    this.content.TakeContent([value]);
    this.recalcText();
    this.addToRecalculate();
  }

  IsUseInDocument(): boolean {
    return isInDocument(this);
  }

  override getObjectType(): number {
    return historyitem_type_GraphicFrame;
  }
  isTable(): boolean {
    return this.graphicObject !== null;
  }
  getUniNvProps(): UniNvPr | null {
    return this.nvGraphicFramePr;
  }
  setNvSpPr(properties: UniNvPr | null): void {
    this.setNvGraphicFramePr(properties);
  }
  getTypeName(): string {
    return this.isTable() ? 'Table' : 'Graphic Frame';
  }
  /** Cells are pressed wherever they are, with a colour or without. */
  override isFilled(): boolean {
    return true;
  }
  override getDocContent(): CDocumentContent | null {
    return this.isTable() ? this.content : null;
  }

  // What the table asks of what it stands in

  GetLogicDocument(): LogicDocument | null {
    return (editor?.WordControl?.m_oLogicDocument ?? null) as LogicDocument | null;
  }
  /**
   * The page asked for is ignored: the whole table stands on the page of its frame.
   */
  GetAbsolutePage(_page: number): number {
    return this.pageIndex;
  }
  GetTopDocumentContent(): TopContent | null {
    return this.content;
  }
  Get_Theme(): CTheme | null {
    return this.getParentObjects().theme;
  }
  Get_ParentTextTransform(): CMatrix {
    return this.transform;
  }
  Get_ColorMap(): ClrMap | null {
    // The nearest colour map wins: an explicit one, then that of the slide, the layout and the
    // master.
    const { colorMap, slide, layout, master } = this.getParentObjects();
    return colorMap ?? slide?.clrMap ?? layout?.clrMap ?? master?.clrMap ?? null;
  }
  /** The styles of tables, or with a level those of the text in the cells. */
  Get_Styles(level?: number): { styles: StyleSource; lastId: string | null } | null {
    if (level !== undefined) return (this.textStyles[level] ??= frameTextStyles(this, level));
    const { presentation } = (this.Get_Theme() ?? {}) as { presentation?: { globalTableStyles?: CStyles } | null };
    const styles = presentation?.globalTableStyles;
    // Without table styles in the presentation the text styles of level 0 serve. The call passes a
    // level, so it ends in the first branch and does not recurse further.
    return styles ? { styles, lastId: null } : this.Get_Styles(0);
  }
  Refresh_RecalcData2(): void {
    this.recalcText();
    this.recalcBounds();
    this.addToRecalculate();
    this.parent?.addToRecalculate?.();
  }

  override handleUpdateTheme(): void {
    super.handleUpdateTheme();
    // Forgetting the theme makes the next checkTheme drop the compiled styles even if the theme
    // object is the same but its contents changed.
    this.compiledTheme = null;
  }

  // Layout

  /** The frame is as wide as the columns, and as high as the rows. */
  recalculate(): void {
    const { recalcInfo } = this;
    const isTextDue = recalcInfo.recalculateContent;
    if (isTextDue) {
      // Layout is derived from the document, so what it sets must not become undo steps.
      ExecuteNoHistory(() => this.recalculateTable(), this, []);
      recalcInfo.recalculateContent = false;
    }
    // A new layout may have changed the size, so the transform is computed again even when it was
    // not due itself.
    if (isTextDue || recalcInfo.recalculateTransform) {
      this.recalculateTransform();
      recalcInfo.recalculateTransform = false;
    }
    if (!recalcInfo.recalculateBounds) return;
    this.recalculateBounds();
    recalcInfo.recalculateBounds = false;
  }

  /** What the text was compiled from before the slide had its theme does not hold. */
  private checkTheme(): void {
    const theme = this.Get_Theme();
    if (theme === this.compiledTheme) return;
    this.compiledTheme = theme;
    this.textStyles = [];
    this.graphicObject?.Recalc_CompiledPr2();
    dropCompiledPr(this.content);
  }

  /**
   * The theme is checked first, because the layout reads the compiled styles. Columns of 30, 50
   * and 40 give a width of 120; without a table the present width of the frame is used.
   */
  recalculateTable(): void {
    this.checkTheme();
    const width = this.graphicObject?.TableGrid.reduce((sum, column) => sum + column, 0) ?? this.extX;
    this.content.RecalculateContent(width, endlessHeight, 0);
    this.recalculateSizes();
  }

  /**
   * What the last layout measured; null until a table has been laid out.
   */
  private size: { extX: number; extY: number } | null = null;

  recalculateSizes(): void {
    const width = this.graphicObject?.TableGrid.reduce((sum, column) => sum + column, 0);
    if (width !== undefined) this.size = { extX: width, extY: this.content.GetSummaryHeight() };
  }

  override recalculateTransform(): void {
    super.recalculateTransform();
    // Both names share one matrix object, so changing one in place changes the other.
    this.transformText = this.transform;
    this.invertTransformText = this.invertTransform;
  }

  /** The table says how large it is; the frame only where it stands. */
  override getFrame(): ReturnType<CGraphicObjectBase['getFrame']> {
    // The order of the spreads matters: the measured size overrides the stored one, and a null
    // size overrides nothing. Rotation and flips are cleared whatever the file says.
    return { ...super.getFrame(), ...this.size, rot: 0, flipH: false, flipV: false };
  }

  /** Gives the table another size; true when it changed. */
  resize(extX?: number | null, extY?: number | null, isForced = false): boolean {
    const { graphicObject } = this;
    const width = isRealNumber(extX) ? extX : this.extX;
    // A missing size keeps the present one. The rows take the change in height: with rows of 58 in
    // a frame of 60, asking for 80 gives them 58 + 80 - 60 = 78, and the other 2 remain for the
    // lines.
    const height = isRealNumber(extY) ? extY : this.extY;
    if (!graphicObject) return false;
    if (!isForced && fApproxEqual(width, this.extX) && fApproxEqual(height, this.extY)) return false;
    // The lines around the table belong to the frame, and to no row.
    graphicObject.Resize(width, graphicObject.rowsHeight() + height - this.extY);
    // Laid out at once, so that the measured size is that of the resized table.
    this.recalculateTable();
    return true;
  }

  /** The frame was given another size by hand: the rows and columns take it. */
  override ResetParametersWithResize(): void {
    // Without a transform both values are undefined, and resize finds nothing to change.
    const { extX, extY } = this.spPr?.xfrm ?? {};
    this.resize(extX, extY);
  }

  /** Applies what a record says of the frame; true when its size or its place has changed. */
  setFrameTransform(record: FrameSettings): boolean {
    // A place that is missing defaults to the present one and so counts as unmoved.
    const { FrameWidth, FrameHeight, FrameLockAspect, FrameX = this.x, FrameY = this.y, Force = false } = record;
    const xfrm = this.frameForSize();
    let isChanged = this.resize(FrameWidth, FrameHeight, Force);
    // A change of the lock alone does not make the result true.
    if (FrameLockAspect !== undefined)
      this.setLocks(fUpdateLocksValue(this.locks ?? 0, LOCKS_MASKS.noChangeAspect, FrameLockAspect));
    if (Force || !fApproxEqual(FrameX, this.x) || !fApproxEqual(FrameY, this.y)) {
      xfrm.setOffX(FrameX);
      xfrm.setOffY(FrameY);
      isChanged = true;
    }
    this.recalculate();
    return isChanged;
  }

  draw(graphics: DrawingRenderer): void {
    // For bounds the rectangle of the frame is enough. It is traced before the test for a table,
    // so a frame without one has an extent too.
    if (graphics.isBoundsChecker()) {
      graphics.transform3(this.transform);
      graphics._s();
      graphics._m(0, 0);
      graphics._l(this.extX, 0);
      graphics._l(this.extX, this.extY);
      graphics._l(0, this.extY);
      graphics._e();
      return;
    }
    if (!this.graphicObject) return;
    graphics.SaveGrState();
    graphics.transform3(this.transform);
    graphics.SetIntegerGrid(false);
    this.content.Draw(0, graphics);
    this.drawLocks(this.transform, graphics);
    graphics.RestoreGrState();
  }

  copy(options?: CCopyObjectProperties): CGraphicFrame {
    const copy = makeObject(historyitem_type_GraphicFrame, CGraphicFrame);
    fields.copy(this, copy);
    const { graphicObject } = this;
    // The table is copied with the new content as its parent, so that it asks the copy and not
    // this frame for its styles.
    if (graphicObject) copy.setGraphicObject(graphicObject.Copy(copy.content));
    this.copyCommon(copy, options);
    // Comes last because a new drawing starts out as deleted, and copyCommon copies the recorded
    // fields, bDeleted among them.
    copy.setBDeleted(false);
    return copy;
  }

  override getCopyWithSourceFormatting(): CGraphicFrame {
    const copy = this.copy(plainCopy());
    const [source, table] = [this.graphicObject, copy.graphicObject];
    // Under another theme the plain copy would change its look, so the look that this theme and
    // colour map give is handed to its table.
    if (source && table) giveOwnTableLook(source, table, this.Get_Theme(), this.Get_ColorMap());
    return copy;
  }
}
// Provides setNvGraphicFramePr, which setNvSpPr relies on.
fields.addSetters(CGraphicFrame.prototype);
registerObjectClass(historyitem_type_GraphicFrame, () => new CGraphicFrame());
// Created without a parent; SetDocumentContent supplies it later.
registerObjectClass(
  historyitem_type_FrameContent,
  () => new TableContent(null, 0, 0, 0, endlessHeight, false, false, true),
);
