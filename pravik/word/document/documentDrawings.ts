import { c_oSerImageType2, DRAWING_ARRAY_TYPE_BEHIND } from '../../common/base/codes/binary/documentDrawings.ts';
import { historydescription_Presentation_AddDrawing } from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Drawing_Props } from '../../common/base/codes/lockChecks.ts';
import { para_Drawing } from '../../common/base/codes/paraItems.ts';
import { editor, g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isKeptOn } from '../../common/base/records/keptItems.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import type { DropPlace, HangingPlace } from '../../common/interaction/DrawingSurface.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { WrapOutlineMarks } from '../drawing/WrapOutlineMarks.ts';
import type { NearestPos, NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects, docpostype_HdrFtr } from './elementTypes.ts';

/** Backspace and Delete. */
const removalKeys: readonly number[] = [8, 46];

/** The drawings on the pages, as the user selects and changes them. */
export const documentDrawings = methodsOf<CDocument>()({
  /** What selects and moves the drawings of a page: of all pages, only the current one has any selected. */
  getGraphicController(page: number): DrawingObjectsController | null {
    this.drawingsController ??= new DrawingObjectsController({
      getDrawingObjects: (index) =>
        this.DrawingObjects?.getDrawingsOnPage?.(index ?? this.CurPage, this.isEditingHeader()) ?? [],
      hasDrawing: (drawing) => getParaDrawing(drawing)?.IsUseInDocument() === true,
      removeDrawing: (drawing) => void getParaDrawing(drawing)?.Remove_FromDocument(false),
      replaceDrawings: (old, added) =>
        old.length ? this.replaceDrawingsInText(old, added) : this.addFloatingDrawings(added),
      orderDrawings: (ordered) => this.orderDrawingsInText(ordered),
      getSize: () => ({ width: this.Pages[this.CurPage]?.Width ?? 0, height: this.Pages[this.CurPage]?.Height ?? 0 }),
      changeDrawings: (description, change) => this.changeDrawings(description, change),
      getParentObjects: () => ({
        theme: this.Get_Theme(),
        colorMap: this.Get_ColorMap(),
        slide: null,
        layout: null,
        master: null,
      }),
      getCursorPlace: () => this.Get_TargetPos(),
      hasWordShapes: true,
      makeWrapMarks: (drawing) => {
        const holder = drawing.group ? null : getParaDrawing(drawing);
        return holder && !holder.Is_Inline() ? new WrapOutlineMarks(this.drawingsController!, drawing, holder) : null;
      },
      isBesideOtherText: (drawing, place) => this.isBesideOtherText(drawing, place),
      moveInText: (drawing, place) => this.moveDrawingInText(drawing, place),
      copyInText: (drawing, place) => this.copyDrawingInText(drawing, place),
      showCursor: (cursor) => this.DrawingDocument?.SetCursorType(cursor),
      canEdit: () => this.CanPerformAction(),
      areKept: (drawings) => {
        const isLocked = this.areDrawingsLocked(drawings);
        if (isLocked) this.tellLocked();
        return isLocked;
      },
      updateOverlay: () => this.DrawingDocument?.SelectShow(),
      showDrawingObjects: () => this.Redraw(this.CurPage, this.CurPage),
      sendGraphicObjectProps: () => this.UpdateInterface(),
      onSelectionChanged: () => this.followDrawingSelection(),
      getTargetContent: () => this.targetContent,
      enterText: (text, index) => this.enterDrawingText(text, index),
      placeCursor: (x, y, index) => this.placeCursor(x, y, index),
      followLink: (target) => this.followAddress(target),
      isCovered: (drawing, { place }, x, y, index) =>
        getParaDrawing(drawing)?.getDrawingArrayType() === DRAWING_ARRAY_TYPE_BEHIND &&
        this.isTextOver(x, y, index, place === 'text'),
    });
    return page === this.CurPage ? this.drawingsController : null;
  },

  isEditingHeader(): boolean {
    const { targetContent } = this;
    return this.CurPos.Type === docpostype_HdrFtr || targetContent?.GetTopDocumentContent()?.IsHdrFtr?.() === true;
  },

  findDrawingText(x: number, y: number, page: number): CDocumentContentBase | null {
    this.getGraphicController(page);
    const text = this.drawingsController!.findText(x, y, page);
    if (text) return text;
    // A picture may stand in the text of another drawing.
    const drawing = this.drawingsController!.hitTest(x, y, page)?.drawing;
    const shape = drawing && getParaDrawing(drawing)?.isShapeChild(true);
    return shape ? (shape as CShape).getDocContent() : null;
  },

  /**
   * Whether a paragraph of the text that is edited takes a place on a page; on request, only where it has letters. Who is in a
   * header reaches its drawings also where the text of the page runs over them.
   */
  isTextOver(x: number, y: number, page: number, isLetters: boolean): boolean {
    const header = this.isEditingHeader() ? this.HdrFtr.CurHdrFtr?.Content : null;
    if (isLetters)
      return (header ? header.IsInText(x, y, header.getPageOn(page)) : this.mainText('IsInText', x, y, page)) !== null;
    const place = header ? header.paragraphAt(x, y, header.getPageOn(page)) : this.mainText('paragraphAt', x, y, page);
    if (!place) return false;
    const { Left, Top, Right, Bottom } = place.Paragraph.Get_PageBounds(place.page);
    return place.x >= Left && place.x <= Right && place.y >= Top && place.y <= Bottom;
  },

  /** Changes drawings as one step to undo. */
  changeDrawings(description: number, change: () => void, data?: unknown): void {
    if (this.IsSelectionLocked(changestype_Drawing_Props)) return;
    const run = (): void => {
      this.keepSelectedOnPaper(change);
      this.Recalculate();
      this.UpdateSelection();
      this.UpdateUndoRedo();
    };
    this.runAction(description, run, data);
  },

  // Places in the text

  /** The place in whatever text lies under a point of a page: of a box, a header, a note or the document itself. */
  placeUnder(x: number, y: number, page: number, drawing: ParaDrawing | null = null): NearestPos | null {
    const under = this.textUnder(x, y, page);
    const isInHeader = under.content.GetTopDocumentContent()?.IsHdrFtr?.() === true;
    const isOwn = drawing?.GetAllDocContents().some((text) => text === under.content) === true;
    if (under.content !== this && !isOwn && isInHeader === this.isEditingHeader())
      return under.content.Get_NearestPos(under.page, under.x, under.y, false, drawing);
    return this.anchorAt(x, y, page, drawing);
  },

  /** The text that a floating drawing lies beside: the headers while they are edited, else the text of the document. */
  anchorAt(x: number, y: number, page: number, drawing: ParaDrawing | null = null): NearestPos | null {
    // Nothing is dragged across the line between the text and its headers.
    const header = this.isEditingHeader() ? this.HdrFtr.CurHdrFtr?.Content : null;
    return header
      ? header.Get_NearestPos(header.getPageOn(page), x, y, false, drawing)
      : (this.anchorBesideTable(x, y, page, drawing) ?? this.mainText('Get_NearestPos', page, x, y, false, drawing));
  },

  /**
   * What lies beside a table hangs from the text around that: in a cell, it would stretch the row. What no text runs around
   * doesn't, and stays there rather than with the text below, which goes to the next page when the table grows.
   */
  anchorBesideTable(x: number, y: number, page: number, drawing: ParaDrawing | null): NearestPos | null {
    const { index, page: own } = this.mainText('findElementAt', x, y, page);
    const beside = this.Content[index];
    if (!beside?.IsTable()) return null;
    const { Left, Right } = beside.Get_PageBounds(own);
    if (x >= Left && x <= Right) return null;
    const isNear = (element: (typeof this.Content)[number]): boolean =>
      element.IsParagraph() && element.GetAbsolutePage(element.GetPagesCount() - 1) === page;
    const mayHangBelow = !drawing || drawing.Use_TextWrap();
    const below = mayHangBelow ? this.Content.slice(index).find(isNear) : null;
    const text = this.Content.slice(0, index).findLast(isNear) ?? below;
    return text?.Get_NearestPos(text.GetPagesCount() - 1, x, y) ?? null;
  },

  /** Whether a floating drawing would lie beside another paragraph than the one that it hangs from. */
  isBesideOtherText(drawing: CGraphicObjectBase, { left, top, page }: HangingPlace): boolean {
    const holder = getParaDrawing(drawing);
    const paragraph = holder?.Get_ParentParagraph();
    // The texts of boxes and notes keep theirs.
    if (!holder || !paragraph || paragraph.Parent?.IsFootnote?.() || holder.isShapeChild()) return false;
    if (isKeptOn(holder, c_oSerImageType2.Locked)) return false;
    const near = this.anchorAt(left, top, page, holder);
    return near !== null && near.Paragraph !== paragraph && !this.isPlaceLocked(near);
  },

  /** Nothing comes into a text that a lock keeps as it is; people hear why. */
  isDropRefused(place: NearPosition): boolean {
    const isLocked = this.isPlaceLocked(place);
    if (isLocked) this.tellLocked();
    return isLocked;
  },

  /** A drag ended: a drawing in a line goes to the letters there, a floating one hangs from the text that it lies beside. */
  moveDrawingInText(drawing: CGraphicObjectBase, { x, y, page, left, top }: DropPlace): CGraphicObjectBase | null {
    const holder = getParaDrawing(drawing);
    const near = holder && this.placeUnder(x, y, page, holder);
    if (!holder || !near || this.isDropRefused(near)) return null;
    if (holder.Is_Inline()) {
      holder.OnEnd_MoveInline(near);
      return null;
    }
    const paragraph = holder.Get_ParentParagraph();
    // It lives on, with all that refers to it.
    holder.bNotPreDelete = true;
    const textPr = holder.Remove_FromDocument(false);
    holder.bNotPreDelete = false;
    // While changes are tracked, it is also to be seen where it was.
    const moved = paragraph?.Get_DrawingObjectRun(holder.Id) ? holder.Copy() : holder;
    // The text closes the gap. It hangs from what stands at its upper edge then: that stays where it is.
    this.Recalculate(true);
    while (this.FullRecalc.Continue && this.FullRecalc.PageIndex <= page) this.step();
    const there = Math.min(page, this.Pages.length - 1);
    const anchor = this.anchorAt(left, top, there, moved) ?? near;
    moved.Set_XYForAdd(left, top, anchor, there);
    moved.AddToDocument(anchor, textPr);
    return moved.GraphicObj;
  },

  /** A drag has left a copy: in the line there, or floating above the others. */
  copyDrawingInText(drawing: CGraphicObjectBase, { x, y, page, left, top }: DropPlace): CGraphicObjectBase | null {
    const holder = getParaDrawing(drawing);
    const isInline = holder?.Is_Inline() === true;
    const near = isInline
      ? this.placeUnder(x, y, page)
      : (this.anchorAt(left, top, page, holder) ?? this.placeUnder(x, y, page));
    if (!holder || !near || this.isDropRefused(near)) return null;
    const copy = holder.Copy();
    const fields = this.FormsManager.getFormsInDocument();
    if (!isInline) copy.Set_XYForAdd(left, top, near, page);
    copy.AddToDocument(near, holder.Get_Run()?.Pr);
    this.FormsManager.tellShared(fields);
    if (!isInline) copy.bringToTop();
    return copy.GraphicObj;
  },

  /** Whether a drawing that has to stay is in the selected text, or else beside the cursor on the given way. */
  isRemovalLocked(direction: number | undefined): boolean {
    if (direction === undefined) return false;
    if (this.IsSelectionUse())
      return this.GetAllDrawingObjects().some((drawing) => drawing.isInSelection() && drawing.CheckDeletingLock());
    const paragraph = direction ? this.GetCurrentParagraph(true) : null;
    const beside = direction < 0 ? paragraph?.GetPrevRunElement() : paragraph?.GetNextRunElement();
    return beside?.Type === para_Drawing && (beside as ParaDrawing).CheckDeletingLock();
  },

  // What is selected

  /** A floating drawing is selected with the text that it hangs from: that is seen at the drawing as well. */
  drawSelectedDrawings(page: number): void {
    for (const drawing of this.DrawingObjects?.getDrawingsOnPage?.(page, this.isEditingHeader()) ?? []) {
      const holder = getParaDrawing(drawing);
      if (holder && !holder.Is_Inline() && holder.isInSelection()) holder.Draw_Selection();
    }
  },

  Select_DrawingObject(id: string): void {
    const holder = (g_oTableId.Get_ById(id) ?? null) as Partial<ParaDrawing> | null;
    if (holder?.GraphicObj && holder.IsUseInDocument?.()) this.selectDrawings([holder as ParaDrawing]);
  },

  /** Selects drawings of a text. Of those that stand in lines, only one can be selected. */
  SelectDrawings(drawings: readonly ParaDrawing[], _content?: CDocumentContentBase | null): void {
    if (drawings.length > 1 && drawings[0]!.Is_Inline()) return;
    if (drawings.some((drawing) => !drawing.IsUseInDocument())) return;
    this.selectDrawings(drawings.filter((drawing) => !drawing.IsForm()));
  },

  selectDrawings(drawings: readonly ParaDrawing[]): void {
    const [first] = drawings;
    if (!first) return;
    this.CurPage = first.PageNum;
    const controller = this.getGraphicController(this.CurPage)!;
    this.goBeside(first.GraphicObj!);
    controller.resetSelection();
    for (const { GraphicObj, PageNum } of drawings) if (GraphicObj) controller.selectObject(GraphicObj, PageNum);
    this.UpdateInterface();
    this.UpdateSelection();
  },

  /** Drawings have frames: neither a cursor nor a selection is seen in the text. */
  showSelectedDrawings(): void {
    const { DrawingDocument: view } = this;
    if (!view) return;
    this.followDrawingPage();
    const controller = this.getGraphicController(this.CurPage);
    view.SelectEnabled(false);
    view.TargetEnd();
    view.SelectShow();
    if (!controller?.hasDrawings()) return;
    const { X, Y, PageIndex } = controller.getContextMenuPosition(this.CurPage);
    view.m_oWordControl.moveInputToPlace(X, Y, PageIndex);
  },

  /** Drawings in the text go to another page with it: the current one is theirs. */
  followDrawingPage(): void {
    const [drawing] = this.drawingsController?.selectedObjects ?? [];
    if (drawing && !this.isEditingHeader()) this.CurPage = drawing.selectStartPage;
  },

  /** The texts of charts and diagrams hold no drawings: what is added comes beside them. */
  leaveChartText(): void {
    const [around] = this.drawingsController?.selectedObjects ?? [];
    if (around && this.GetCurrentParagraph(true)?.bFromDocument === false) this.goBeside(around);
  },
  /** How large a drawing can be that is added now. */
  getRoomForNewDrawing(): { W: number; H: number } | null {
    this.leaveChartText();
    return this.onTarget('getDrawingRoom');
  },

  /** Adds drawings at the cursor as one step to undo. */
  addDrawingsInText(add: () => void): void {
    this.leaveChartText();
    if (this.edit(historydescription_Presentation_AddDrawing, add)) this.showAddedDrawings();
  },

  /** People see what they have just added, once its place is known. */
  showAddedDrawings(): void {
    this.isScrollWaiting = this.NeedUpdateTarget;
    if (!this.NeedUpdateTarget) this.DrawingDocument?.m_oWordControl.showSelection();
  },

  /** While drawings are selected, the text that they stand in says so. */
  followDrawingSelection(): void {
    const text = this.isEditingHeader() ? this.HdrFtr.CurHdrFtr?.Content : this;
    if (!text) return;
    const isSelected = this.drawingsController!.hasDrawings();
    if (isSelected) text.SetDocPosType(docpostype_DrawingObjects);
    else if (text.isInDrawing() && !(text === this && this.targetContent)) text.SetDocPosType(docpostype_Content);
  },

  /** Takes the cursor into the text of a drawing; without one, to the letters beside it. */
  enterDrawingText(text: CDocumentContentBase | null, page?: number): void {
    if (text) {
      this.CurPage = page ?? this.CurPage;
      this.enterContent(text, docpostype_DrawingObjects);
    } else {
      const [drawing] = this.drawingsController?.selectedObjects ?? [];
      if (drawing) this.goBeside(drawing);
    }
    this.UpdateSelection();
  },

  /** The cursor stands behind a drawing while that is selected. */
  goBeside(drawing: CGraphicObjectBase): void {
    const holder = getParaDrawing(drawing);
    holder?.GoToText(false);
    holder?.Get_ParentParagraph()?.Document_SetThisElementCurrent(false);
  },

  /** A search or a list of places leads into the text of a drawing. */
  enterTextOfDrawing(text: CDocumentContentBase, page: number): void {
    this.enterDrawingText(text, page);
    this.getGraphicController(page)?.selectText(text, page);
  },

  /** What follows is meant for the text: no drawing stays selected, unless its text is. */
  leaveDrawings(): void {
    if (this.drawingsController?.hasDrawings()) this.drawingsController.resetSelection();
  },

  followAddress(target: string): void {
    if (target.startsWith('#')) this.goToBookmark(target.slice(1));
    else editor?.sendEvent('kwe_onHyperlinkClick', target);
  },

  /** Who fills a form in takes away the picture, never its place. */
  emptyPictureForm(): boolean {
    if (!this.IsFillingFormMode()) return false;
    const form = this.getCurrentControl();
    if (!form?.IsPicture() || form.IsPlaceHolder()) return false;
    this.leaveDrawings();
    return this.fillControl(form, (one) => one.ClearContentControlExt());
  },

  // The pointer

  /** A press on a drawing selects it; the cursor stands beside it then. */
  pressDrawing(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const controller = this.getGraphicController(page);
    const hit = controller?.hitTest(x, y, page, event) ?? null;
    if (hit?.drawing && hit.place !== 'text' && !hit.marks && !editor?.isViewMode) {
      const isKept = event.ShiftKey || event.CtrlKey || controller!.isSelected(hit.drawing);
      const selected = isKept ? controller!.getSelectionState() : null;
      this.goBeside(hit.drawing);
      // On its way the cursor may have left the drawing's own text, or have come into that of another one.
      if (selected) controller!.setSelectionState(selected);
    }
    if (!controller?.pressHit(hit, event, x, y, page)) return false;
    this.UpdateSelection();
    this.UpdateInterface();
    return true;
  },

  dragDrawings(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const controller = this.drawingsController;
    if (controller?.isBusy) return controller.onMouseMove(event, x, y, page);
    const hit = event.IsLocked ? null : this.getGraphicController(page)?.hitTest(x, y, page, event);
    if (!hit || hit.place === 'text' || (editor?.isViewMode && hit.place !== 'link')) return false;
    this.hoverDrawing(hit.cursor, x, y, page);
    return true;
  },

  dropDrawings(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    const controller = this.drawingsController;
    return controller?.isBusy === true && controller.onMouseUp(event, x, y, page);
  },

  keyOnDrawings(event: EditorKeyEvent): boolean {
    if (removalKeys.includes(event.keyCode) && this.emptyPictureForm()) return true;
    if (!this.drawingsController?.onKeyDown(event)) return false;
    this.UpdateSelection();
    return true;
  },
});
