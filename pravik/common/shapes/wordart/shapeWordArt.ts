import { nTWTNone } from '../../base/codes/binary/presentationBinary.ts';
import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { CShape } from '../objects/CShape.ts';
import type { TextMetrics } from '../objects/text/shapeTextLayout.ts';
import { CTextDrawer, outlineOf, richFillOf } from './CTextDrawer.ts';
import type { CDocContentStructure } from './textStructures.ts';
import { bendText } from './warpText.ts';

/** Text whose letters are painted as shapes: bent to a warp, or with a line or a fill of several colours. */
export interface DrawnText {
  readonly structure: CDocContentStructure;
  /** From the text to the frame. */
  readonly place: CMatrix;
  /** The room that bent text fills. */
  readonly room?: { readonly w: number; readonly h: number };
}

/** The warp of a text; null for one that stands in straight lines. */
export const warpOf = ({ prstTxWarp: warp }: CBodyPr): Geometry | null =>
  warp?.pathLst.length && warp.preset !== 'textNoShape' ? warp : null;

export const shapeWordArt = methodsOf<CShape>()({
  /** The cursor stands in the text: it is painted as it is written then. */
  isTextEdited(): boolean {
    const target = editor?.WordControl?.m_oLogicDocument?.targetContent;
    return Boolean(target) && target === this.getDocContent();
  },

  /** The text as it is laid out, as geometry. */
  recordText(dividesLetters = false): { structure: CDocContentStructure; drawer: CTextDrawer } | null {
    const content = this.getDocContent();
    if (!content) return null;
    const { theme, colorMap } = this.getParentObjects();
    const drawer = new CTextDrawer(content.XLimit, content.YLimit, theme ?? null, colorMap ?? null, dividesLetters);
    content.Draw(0, drawer);
    const structure = drawer.m_oDocContentStructure;
    return structure && { structure, drawer };
  },

  /** Some letters have more than one plain colour. */
  hasArtLetters(): boolean {
    return (
      this.getDocContent()?.CheckRunContent((run) => {
        const textPr = run.Get_CompiledPr(false);
        return !run.IsEmpty() && (outlineOf(textPr) !== null || richFillOf(textPr) !== null);
      }) ?? false
    );
  },

  /** Records the text where its letters are more than plain ones. The layout that is edited stays as it is. */
  checkTextWarp(metrics: TextMetrics): void {
    const bodyPr = this.getBodyPr();
    const warp = warpOf(bodyPr);
    const content = this.getDocContent();
    this.recalcInfo.warpGeometry = warp;
    this.txWarpStruct = null;
    this.textVersion++;
    this.txWarpStructNoTransform = null;
    if (!content || content.IsEmpty()) return;
    if (this.hasArtLetters()) {
      const flat = this.recordText();
      flat?.structure.checkUnionPaths();
      if (flat) this.txWarpStructNoTransform = { structure: flat.structure, place: this.localTransformText };
    }
    if (!warp) return;
    // A warp takes its lines whole, as wide as they are.
    const { textRectW: w, textRectH: h } = metrics;
    if (bodyPr.wrap !== nTWTNone) this.layText(content.RecalculateMinMaxContentWidth().Max + 0.01);
    const recorded = this.recordText();
    if (recorded) {
      const { structure, drawer } = recorded;
      warp.Recalculate(w, h);
      bendText(structure.m_aByLines, warp, drawer.pathMemory, this.lineStart(1, bodyPr));
      structure.checkUnionPaths();
      this.recalculateTransformText({ ...metrics, w, contentH: h });
      this.txWarpStruct = { structure, place: this.localTransformText, room: { w, h } };
      this.recalculateTransformText(metrics);
    }
    if (bodyPr.wrap !== nTWTNone) this.layText(metrics.w, h);
  },

  /** The text in the parts that an animation plays: the kind of each paragraph's parts is given. */
  getDocStructure(kinds: Readonly<Record<number, number>>): CDocContentStructure | null {
    return ExecuteNoHistory(
      () => {
        const { theme, colorMap } = this.getParentObjects();
        const structure = this.recordText(true)?.structure ?? null;
        structure?.m_aContent.forEach((paragraph, index) => {
          paragraph.generateWrappersBySplit(kinds[index], this.transformText, theme ?? null, colorMap ?? null);
        });
        return structure;
      },
      this,
      [],
    );
  },

  /** Paints the text as shapes; false where its letters are plain. */
  drawWordArt(graphics: CGraphicsBase): boolean {
    const isOnPaper = graphics.isPdf() || graphics.isPrintMode;
    const isRead = isOnPaper || !this.isTextEdited();
    const drawn = (isRead && this.txWarpStruct) || this.txWarpStructNoTransform;
    if (!drawn) return false;
    const matrix = drawn.place.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(matrix, this.transform);
    graphics.SaveGrState();
    // Straight lines are cut off where those of plain letters are.
    if (isRead && !drawn.room) this.clipTextRect(graphics);
    drawn.structure.draw(graphics, matrix);
    if (graphics.isPdf()) this.drawHiddenText(graphics, matrix, drawn.room);
    graphics.RestoreGrState();
    return true;
  },

  /** The words themselves, unseen, where their shapes are: they can be found and copied. */
  drawHiddenText(graphics: CGraphicsBase, place: CMatrix, room: DrawnText['room']): void {
    const content = this.getDocContent();
    if (!content) return;
    const matrix = new CMatrix();
    const { contentWidth, contentHeight } = this;
    if (room && contentWidth > 0 && contentHeight > 0) {
      // Letters keep their proportions: readers of PDFs tell by them where words end.
      const scale = Math.min(room.w / contentWidth, room.h / contentHeight);
      const [left, top] = [room.w - scale * contentWidth, room.h - scale * contentHeight];
      global_MatrixTransformer.ScaleAppend(matrix, scale, scale);
      global_MatrixTransformer.TranslateAppend(matrix, left / 2, top / 2);
    }
    global_MatrixTransformer.MultiplyAppend(matrix, place);
    const { globalAlpha } = graphics;
    graphics.SaveGrState();
    graphics.transform3(matrix);
    graphics.put_GlobalAlpha?.(true, 0);
    content.Draw(0, graphics);
    graphics.put_GlobalAlpha?.(true, globalAlpha);
    graphics.RestoreGrState();
  },
});
