import { historydescription_Pdf_InsertPages } from '../../common/base/codes/historyDescriptions.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import { Press } from '../../word/document/pointer/Press.ts';
import { CPdfGraphicFrame, CPdfGroupShape, CPdfShape } from '../drawings/kinds.ts';
import type { PdfLink, PdfRect } from '../library/types.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import { pressedOf, type ShownRemark } from './pdfRemarks.ts';

const { prototype: base } = CPresentation;

/** The signs of remarks are small: a finger may miss them by so many pixels. */
const fingerReach = 10;

/** Whether a place of a page has a point, or nearly. The point and what may lie between them are in millimetres. */
function isIn([left, top, right, bottom]: PdfRect, x: number, y: number, reach = 0): boolean {
  const [px, py, around] = [x / g_dKoef_pt_to_mm, y / g_dKoef_pt_to_mm, reach / g_dKoef_pt_to_mm];
  return px >= left - around && px <= right + around && py >= top - around && py <= bottom + around;
}

/** What people do to the pages with the pointer: drawings come first, then fields and marks. */
export const pdfPointer = methodsOf<CPDFDoc>()({
  /** Nobody may change anything. */
  get isReadOnly(): boolean {
    return editor?.isViewMode === true;
  },

  OnMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): void {
    this.fieldEditor.close(true);
    this.press = new Press();
    // A press with the other button asks what can be done with what is selected.
    if (event.Button === g_mouse_button_right && this.isTextSelectedAt(x, y, page)) return;
    if (!this.selection.isEmpty) this.leaveText();
    const hit = this.pointerMode ? null : this.getGraphicController(page)?.hitTest(x, y, page, event);
    const isFree = !this.pointerMode && !hit;
    const field = isFree ? this.findField(x, y, page) : null;
    this.pressedPdfLink = isFree && !field ? this.findPdfLink(x, y, page) : null;
    if (!field || !(this.canFill(field) || this.isButton(field))) {
      const { drawing } = hit ?? {};
      if (drawing instanceof CPdfGraphicFrame) drawing.onMouseDown(event.X, event.Y, event);
      else if (!isFree || this.commentAt(event, x, y, page) || !this.pressPageText(event, x, y, page))
        this.pressDrawings(event, x, y, page);
      return;
    }
    this.turnToPage(page);
    this.leaveText();
    this.pressedField = field;
  },

  /** What is pressed there is a drawing, or nothing. */
  pressDrawings(event: CMouseEventHandler, x: number, y: number, page: number): void {
    base.OnMouseDown.call(this, event, x, y, page);
  },

  private_UpdateSelection(): void {
    base.private_UpdateSelection.call(this);
    const drawing = this.targetContent && drawingOfText(this.targetContent);
    if (drawing instanceof CPdfShape) drawing.updateSelectionState();
    if (this.selection.isEmpty) return;
    this.DrawingDocument?.UpdateSelectionTransform();
    this.DrawingDocument?.SelectEnabled(true);
    this.DrawingDocument?.SelectShow();
  },

  /** A field opens with the release: before it, the focus would go back to the pages. */
  OnMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { pressedField: field, pressedPdfLink: link } = this;
    this.pressedField = null;
    this.pressedPdfLink = null;
    if (this.selection.isGrowing) {
      this.selection.isGrowing = false;
      this.UpdateInterface();
      if (!this.selection.isEmpty) return;
    } else if (!field) {
      base.OnMouseUp.call(this, event, x, y, page);
      const pressed = this.targetContent && drawingOfText(this.targetContent);
      const group = pressed?.group?.getMainGroup();
      if (group instanceof CPdfGroupShape) group.onMouseUp(event.X, event.Y, event);
    }
    // A finger does not rest over a remark: it asks by a tap.
    this.tellHovered([]);
    const remarks = field || link ? [] : this.remarksAt(x, y, page);
    this.pressedRemark = pressedOf(remarks, x / g_dKoef_pt_to_mm, y / g_dKoef_pt_to_mm);
    this.tellHovered(
      remarks.filter(({ said }) => said),
      x,
      y,
      page,
    );
    if (link && this.findPdfLink(x, y, page) === link) this.followPdfLink(link, this.pdfPages[page]!.source!.file);
    if (field && this.findField(x, y, page) === field) {
      // No other keyboard is wanted.
      this.press.isAnswered = true;
      if (this.isButton(field)) void this.pressButton(field);
      else this.fieldEditor.open(field, page, true);
    }
  },

  OnMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (this.selection.isGrowing) {
      this.growSelection(x, y, page);
      return;
    }
    base.OnMouseMove.call(this, event, x, y, page);
    this.tellHovered(event.IsLocked ? [] : this.remarksAt(x, y, page).filter(({ said }) => said), x, y, page);
    if (this.pointerMode || event.IsLocked || this.getGraphicController(page)?.hitTest(x, y, page, event)) return;
    const field = this.findField(x, y, page);
    const isFilled = field !== null && this.canFill(field);
    if (isFilled && field.kind === 'text') this.DrawingDocument?.SetCursorType('text');
    else if (isFilled || (field && this.isButton(field)) || this.findPdfLink(x, y, page))
      this.DrawingDocument?.SetCursorType('pointer');
    else if (this.isOnPageText(x, y, page)) this.DrawingDocument?.SetCursorType('text');
  },

  /** Reads where places of a page lead and what is said about them, once. */
  loadLinks({ file, index }: PdfSource): void {
    const key = `${file}:${index}`;
    if (this.links.has(key)) return;
    this.links.set(key, []);
    void this.library?.ask('links', [file, index]).then(
      (links) => this.links.set(key, links),
      () => undefined,
    );
    void this.loadRemarks({ file, index });
  },
  async loadRemarks({ file, index }: PdfSource): Promise<void> {
    const remarks = await this.library?.ask('remarks', [file, index]).catch(() => null);
    if (remarks) this.remarks.set(`${file}:${index}`, remarks);
  },

  /** What is said about a point, in millimetres on a page. What is black has nothing to say. */
  remarksAt(x: number, y: number, page: number): ShownRemark[] {
    const remarks = this.remarksOf(page);
    if (!remarks.length) return [];
    const isBlack = ([left, top, right, bottom]: PdfRect): boolean =>
      this.blackRectsOf(page).some((area) => left < area[2] && area[0] < right && top < area[3] && area[1] < bottom);
    const view = this.DrawingDocument?.m_oWordControl;
    const reach = view?.fingers.isFinger ? fingerReach / view.map.scale : 0;
    return remarks.filter(({ rects }) => rects.some((rect) => isIn(rect, x, y, reach)) && !rects.some(isBlack));
  },

  /** The link under a point, in millimetres on a page. */
  findPdfLink(x: number, y: number, page: number): PdfLink | null {
    const source = this.pdfPages[page]?.source;
    const links = (source && this.links.get(`${source.file}:${source.index}`)) ?? [];
    return links.find(({ rect }) => isIn(rect, x, y)) ?? null;
  },

  followPdfLink({ target }: Pick<PdfLink, 'target'>, file: number): void {
    if (typeof target === 'string') {
      editor?.sendEvent('kwe_onHyperlinkClick', target);
      return;
    }
    const page = this.pdfPages.findIndex(({ source }) => source?.file === file && source.index === target);
    if (page >= 0) this.showSlide(page);
  },

  Viewer_OnChangePosition(): void {
    base.Viewer_OnChangePosition.call(this);
    this.fieldEditor.follow();
  },

  /** Puts the pages of another file behind the current one, as one step to undo. */
  async insertFile(bytes: Uint8Array): Promise<void> {
    if (!this.library || this.isReadOnly) return;
    const { CurPage } = this;
    const current = this.Slides[CurPage];
    const file = this.otherFiles.push(bytes);
    const { pages, hasForm } = await this.library.ask('open', [file, bytes.slice()]).catch((error: unknown) => {
      // The saved file would be made of it, too.
      this.otherFiles.splice(file - 1);
      throw error;
    });
    if (hasForm) {
      // Those of the opened file keep their names.
      await this.loadFields();
      await this.loadFields(file, pages.length);
    }
    // People may have gone on to other pages, or removed that one.
    const place = current ? this.GetSlideIndex(current) : -1;
    const at = place < 0 ? Math.min(CurPage, this.Slides.length) : place + 1;
    this.changeSlides(historydescription_Pdf_InsertPages, at, () => {
      for (const [index, page] of this.makePages(pages, file).entries()) this.insertSlide(at + index, page);
    });
  },
});
