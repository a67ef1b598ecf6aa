import { KweBrowser } from '../../common/base/browser.ts';
import { c_oKweCellAnchorType } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import {
  historyitem_type_ChartSpace as chart,
  historyitem_type_ImageShape,
  historyitem_type_SlicerView,
} from '../../common/base/codes/objectTypes.ts';
import {
  historyitem_Worksheet_ColProp,
  historyitem_Worksheet_RowProp,
  historyitem_Worksheet_ShiftCells,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { editor } from '../../common/base/globals.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { changeConnected, followLoose, followPlaced } from '../../common/interaction/connectors/connectedDrawings.ts';
import type { DrawingSurface } from '../../common/interaction/DrawingSurface.ts';
import { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import { SheetDrawingsController } from '../../common/interaction/sheet/SheetDrawingsController.ts';
import { joinConnectors } from '../../common/shapes/binary/drawingNumbers.ts';
import { isConnector } from '../../common/shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { COleObject } from '../../common/shapes/objects/COleObject.ts';
import type { DrawingView, ParentObjects } from '../../common/shapes/objects/types.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { c_oKweSelectionType, type Range } from '../base/Range.ts';
import { giveShape } from '../controls/controlSettings.ts';
import { controlsOf, keepDrawing, removeControl, SheetControl } from '../controls/SheetControl.ts';
import { type SpreadsheetHistoryItem, sheetHistory } from '../history/SpreadsheetHistory.ts';
import { pivotsOf } from '../pivots/pivotsOf.ts';
import { findPlace } from '../sheet/links/linkPlace.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { checkSlicerCopies } from '../slicers/copiedSlicers.ts';
import { FilterFrame } from '../slicers/FilterFrame.ts';
import { placeSlicers, viewBehind } from '../slicers/placeSlicers.ts';
import type { GridMark } from '../view/GridMark.ts';
import { type Box, mmPerPixel, SheetMetrics } from '../view/SheetMetrics.ts';
import type { WorkbookView } from '../view/WorkbookView.ts';
import { drawingsOfChanges } from './changedDrawings.ts';
import { DrawingBase, groundOf } from './DrawingBase.ts';
import { DrawingPointer } from './DrawingPointer.ts';
import { layersOf, setLayers } from './layersOf.ts';
import { keepLinkedTexts, shapesIn } from './linkedTexts.ts';
import { SheetTexts } from './SheetTexts.ts';
import { numbersOfItems, setDrawings } from './sheetDrawings.ts';

const { cellanchorAbsolute, cellanchorOneCell } = c_oKweCellAnchorType;
/** Changes after which rows and columns may stand elsewhere. */
const sizing: readonly number[] = [
  historyitem_Worksheet_ColProp,
  historyitem_Worksheet_RowProp,
  historyitem_Worksheet_ShiftCells,
];
/** In millimetres: what the overlay takes for the size of its page. */
const overlaySize = 1000;

/** The drawings that people see, where they stand among rows and columns of some sizes. */
const laidOut = (drawings: readonly DrawingBase[], metrics: SheetMetrics): CGraphicObjectBase[] =>
  drawings.flatMap((drawing) => {
    if (!drawing.isShown) return [];
    drawing.place(metrics);
    drawing.graphicObject!.recalculate();
    return drawing.graphicObject!;
  });

/** The drawings of the sheet that is shown, as people select, change and write them. Places are millimetres of the sheet. */
export class DrawingObjects implements DrawingSurface, GridMark {
  readonly controller = new SheetDrawingsController(this);
  readonly texts: SheetTexts;
  readonly pointer: DrawingPointer;
  private isChanging = false;
  /** The drawings among which connectors have found what they join. */
  private joined: readonly DrawingBase[] | null = null;
  /** The screen, as drawings measure and test things there. */
  readonly screen: DrawingView = {
    CanvasHitContext: document.createElement('canvas').getContext('2d')!,
    GetMMPerDot: (pixels) => (pixels * mmPerPixel) / this.view.zoom,
  };

  constructor(readonly view: WorkbookView) {
    this.texts = new SheetTexts(this);
    this.pointer = new DrawingPointer(this);
  }

  getWorksheetModel(): Worksheet | null {
    return this.view.sheet;
  }
  private get drawings(): readonly DrawingBase[] {
    return this.view.sheet?.Drawings ?? [];
  }

  /** The drawings with all controls of the sheet among them, the lowest first. */
  private get layers(): readonly DrawingBase[] {
    return this.view.sheet ? layersOf(this.view.sheet) : [];
  }

  /** Whether a control lies above a drawing. */
  isBeneath(drawing: CGraphicObjectBase, control: SheetControl | null): boolean {
    const top = drawing.group?.getMainGroup() ?? drawing;
    const { layers } = this;
    return control !== null && layers.indexOf(control) > layers.findIndex(({ graphicObject }) => graphicObject === top);
  }

  /** Controls that are worked on as drawings, for as long as they are selected: else a press uses them. */
  private controls: readonly SheetControl[] = [];
  /** Selects a control, alone or with what is selected. */
  selectControl(control: SheetControl, isMore = false): boolean {
    const { worksheet } = control;
    const { metrics } = this.view;
    // Of a protected sheet, people use the controls, and change nothing else of them.
    const isLocked = worksheet.getSheetProtection() && !worksheet.sheetProtection!.allows('objects');
    if (!metrics || isLocked) return false;
    giveShape(control, metrics);
    const shape = control.graphicObject!;
    this.controls = isMore ? [...this.selectedControls, control] : [control];
    control.place(metrics);
    this.texts.stopText();
    if (isMore && !this.controller.selection.groupSelection) this.controller.selectObject(shape, 0);
    else this.controller.selectAlone(shape, 0);
    this.sendGraphicObjectProps();
    this.view.requestPaint();
    return true;
  }
  get selectedControls(): readonly SheetControl[] {
    const { controls, view } = this;
    if (!controls.length || !view.sheet) return [];
    const all = controlsOf(view.sheet);
    return controls.filter((control) => control.graphicObject?.selected && all.includes(control));
  }
  /** The control that alone is selected. */
  get selectedControl(): SheetControl | null {
    const [control] = this.selectedControls;
    return control && this.controller.selectedObjects.length === 1 ? control : null;
  }
  /** What can be selected: the drawings, and these controls. */
  private get reachable(): readonly DrawingBase[] {
    const { selectedControls: controls, drawings } = this;
    if (!controls.length) return drawings;
    return this.layers.filter((one) => !(one instanceof SheetControl) || controls.includes(one));
  }

  /** A new drawing for the sheet; it comes there with `replaceDrawings`. */
  createDrawingObject(type?: number): DrawingBase {
    const drawing = new DrawingBase(this.view.sheet!);
    if (type !== undefined) drawing.Type = type;
    return drawing;
  }

  /** The anchor of a drawing, or of the group that it is in. */
  getDrawingBase(id: string): DrawingBase | null {
    const isHere = ({ graphicObject }: DrawingBase): boolean =>
      graphicObject?.Id === id ||
      (graphicObject instanceof CGroupShape && graphicObject.getArrGraphicObjects().some((member) => member.Id === id));
    return this.reachable.find(isHere) ?? null;
  }

  /** The cells that the selected drawings reach over; null without any. */
  getSelectedDrawingsRange(): Range | null {
    const selected = this.reachable.filter(({ graphicObject }) => graphicObject?.selected);
    const ranges = selected.map(({ cells }) => cells);
    return ranges.length ? ranges.reduce((all, one) => all.union(one)) : null;
  }

  /** What kind of drawings is selected, or of text in them: a `c_oKweSelectionType`; null where cells are. */
  getGraphicSelectionType(): c_oKweSelectionType | null {
    const { selection } = this.controller;
    const [first, ...others] = this.controller.getSelectedArray();
    if (!first) return null;
    const isChart = first.getObjectType() === chart;
    if (selection.textSelection)
      return isChart ? c_oKweSelectionType.RangeChartText : c_oKweSelectionType.RangeShapeText;
    if (isChart && !others.length) return c_oKweSelectionType.RangeChart;
    if (first.getObjectType() === historyitem_type_ImageShape) return c_oKweSelectionType.RangeImage;
    return first.getObjectType() === historyitem_type_SlicerView
      ? c_oKweSelectionType.RangeSlicer
      : c_oKweSelectionType.RangeShape;
  }

  /** Whether keys and commands are meant for drawings, not for cells. */
  get isActive(): boolean {
    return this.controller.selectedObjects.length > 0 && this.controller.getSelectedArray().length > 0;
  }

  /** Commands are for the chart of a sheet that is nothing else. Answers whether this is one. */
  selectWholeSheet(): boolean {
    const { sheet, listener } = this.view;
    const [only] = sheet?.isChart && listener.canEdit() ? this.getDrawingObjects() : [];
    if (!only) return false;
    this.texts.stopText();
    this.controller.selectAlone(only, 0);
    this.sendGraphicObjectProps();
    return true;
  }
  /** The cells are worked on again. */
  leave(): void {
    if (this.selectWholeSheet()) return;
    if (!this.controller.selectedObjects.length && !this.texts.targetContent) return;
    this.texts.stopText();
    this.controller.resetSelectionState();
    if (this.pointer.hasKeys) this.view.focus();
    this.sendGraphicObjectProps();
  }

  // Typing. Input methods compose the same text again and again, until it is what was meant

  /** Types at the cursor; without one, on in the text of the selected shape. */
  type(enter: () => void): void {
    if (this.texts.targetContent || this.controller.startEditTextCurrentShape()) enter();
  }
  Begin_CompositeInput(taken?: readonly number[]): void {
    this.type(() => this.texts.Begin_CompositeInput(taken));
  }
  Replace_CompositeText(codePoints: readonly number[]): void {
    this.texts.Replace_CompositeText(codePoints);
  }
  Set_CursorPosInCompositeText(position: number): void {
    this.texts.Set_CursorPosInCompositeText(position);
  }
  End_CompositeInput(): void {
    this.texts.End_CompositeInput();
  }

  // What the controller asks

  getDrawingObjects(): readonly CGraphicObjectBase[] {
    const { metrics } = this.view;
    if (!metrics) return [];
    this.joinDrawings();
    return laidOut(this.reachable, metrics);
  }
  private joinDrawings(): void {
    const { drawings } = this;
    if (this.joined !== drawings) joinConnectors(drawings.flatMap(({ graphicObject }) => graphicObject ?? []));
    this.joined = drawings;
  }
  hasDrawing(drawing: CGraphicObjectBase): boolean {
    return this.reachable.some(({ graphicObject }) => graphicObject === drawing);
  }
  removeDrawing(drawing: CGraphicObjectBase): void {
    this.replaceDrawings([drawing], []);
  }
  replaceDrawings(old: readonly CGraphicObjectBase[], added: readonly CGraphicObjectBase[]): void {
    const { sheet, metrics } = this.view;
    if (!sheet || !metrics || sheet.isChart) return;
    const isOld = ({ graphicObject }: DrawingBase): boolean => graphicObject !== null && old.includes(graphicObject);
    const { layers } = this;
    for (const control of this.controls) if (isOld(control)) removeControl(control);
    if (!old.length) checkSlicerCopies(sheet, added);
    const above = layers.findLast(isOld);
    const at = above ? layers.indexOf(above) + 1 : layers.length;
    const fresh = added.map((object) => {
      const isPicture = object instanceof CImageShape;
      // Files tell both ends of an object of another program.
      const drawing = this.createDrawingObject(
        isPicture && !(object instanceof COleObject) ? cellanchorOneCell : undefined,
      );
      if (isPicture) drawing.editAs = cellanchorOneCell;
      // Rows that a slicer hides leave it where it is.
      if (object instanceof FilterFrame) drawing.editAs = cellanchorAbsolute;
      const { tiedLike: source } = object;
      if (!old.length && source instanceof DrawingBase && !source.isWholeSheet) drawing.tieLike(source);
      drawing.graphicObject = object;
      drawing.takeFrame(metrics);
      return drawing;
    });
    const list = [...layers.slice(0, at), ...fresh, ...layers.slice(at)];
    this.setLayers(
      sheet,
      list.filter((drawing) => !isOld(drawing)),
    );
  }
  /** Shows new slicers or timelines of the sheet, as a part of the step that is under way. The last one is selected. */
  addSlicers(names: readonly string[], isTimeline: boolean): void {
    const seen = viewBehind(names.length, isTimeline, this.getVisibleBox(), this.takenRoom);
    const frames = placeSlicers(names, isTimeline, seen);
    this.texts.stopText();
    this.replaceDrawings([], frames);
    const last = frames.at(-1);
    if (last) this.controller.selectAlone(last, 0);
  }
  /** What new drawings should leave in sight. */
  private get takenRoom(): Box[] {
    const { sheet, metrics } = this.view;
    if (!sheet || !metrics) return [];
    const reports = pivotsOf(sheet).flatMap(({ ranges }) => ranges);
    const tables = sheet.TableParts.flatMap(({ Ref }) => Ref ?? []);
    const cells = [...reports, ...tables].map((range): Box => {
      const { x, y, w, h } = metrics.boxOf(range);
      return { x: x * mmPerPixel, y: y * mmPerPixel, w: w * mmPerPixel, h: h * mmPerPixel };
    });
    return [...cells, ...this.drawnRoom];
  }
  get drawnRoom(): Box[] {
    return this.getDrawingObjects().map(({ x, y, extX: w, extY: h }) => ({ x, y, w, h }));
  }
  /** Scrolls as little as it takes to see the selected drawings. */
  revealSelected(): void {
    // New ones have no place before somebody asks for them.
    this.getDrawingObjects();
    const cells = this.getSelectedDrawingsRange();
    if (cells) this.view.reveal(cells);
  }
  /** Whether something that nobody sees through lies over a place of the view. */
  covers(x: number, y: number): boolean {
    if (this.drawings.length === 0) return false;
    const { left, top } = this.view.grid.getBoundingClientRect();
    const [across, down] = this.pointer.placeAt({ clientX: left + x, clientY: top + y }) ?? [];
    return this.drawings.some(({ graphicObject: one }) => {
      if (across === undefined || down === undefined || one === null) return false;
      const isSolid = one instanceof FilterFrame || one instanceof CImageShape || one.getObjectType() === chart;
      return isSolid && across >= one.x && across <= one.x + one.extX && down >= one.y && down <= one.y + one.extY;
    });
  }
  /** All that lies above or beneath drawings. Controls that nobody has selected are among them. */
  getLayers(): readonly CGraphicObjectBase[] {
    const { metrics } = this.view;
    const { layers } = this;
    if (!metrics) return [];
    for (const one of layers) if (one instanceof SheetControl) giveShape(one, metrics);
    return layers.flatMap(({ isShown, graphicObject }) => (isShown && graphicObject) || []);
  }
  orderDrawings(ordered: readonly CGraphicObjectBase[]): void {
    const { layers, view } = this;
    if (!view.sheet) return;
    const holders = new Map(layers.map((one) => [one.graphicObject, one]));
    const own = ordered.flatMap((object) => holders.get(object) ?? []);
    const places = layers.flatMap((one, place) => (own.includes(one) ? place : []));
    const next = [...layers];
    for (const [index, one] of own.entries()) next[places[index]!] = one;
    this.setLayers(view.sheet, next);
  }
  private setLayers(sheet: Worksheet, layers: readonly DrawingBase[]): void {
    setLayers(sheet, layers, (control, next) => this.followControl(control, next));
  }

  /** The one door for changes of drawings: a step to undo, with what it means for the cells under them. */
  changeDrawings(_description: number, change: () => void): void {
    const { view, texts } = this;
    if (this.isChanging) {
      change();
      return;
    }
    this.isChanging = true;
    const selected = texts.GetSelectionState();
    let step: object | null = null;
    try {
      view.change(() => {
        const history = sheetHistory();
        const before = history.LastItems.length;
        change();
        this.settle(before);
        if (history.LastItems.length > before) step = texts.point;
      });
    } finally {
      this.isChanging = false;
    }
    if (step) texts.noteStep(step, selected);
  }

  /** What was changed is laid out, tied to the cells under it, and written into the sheet. */
  private settle(before: number, metrics = this.view.metrics): void {
    if (!metrics) return;
    const { sheet } = metrics;
    const drawings = sheet === this.view.sheet ? this.reachable : sheet.Drawings;
    const changesSince = (start: number): CChangesBase[] =>
      sheetHistory()
        .LastItems.slice(start)
        .flatMap((item) => (item.Class === null ? (item.Data as CChangesBase) : []));
    const first = changesSince(before);
    for (const change of first) change.RefreshRecalcData();
    const second = sheetHistory().LastItems.length;
    const grown = [...shapesIn(drawingsOfChanges(first))].filter(({ bCheckAutoFitFlag }) => bCheckAutoFitFlag);
    const fit = (): void => {
      for (const shape of grown) shape.checkExtentsByDocContent();
    };
    if (grown.length) changeConnected(this.controller, fit, grown);
    this.keepOnSheet(drawingsOfChanges(changesSince(before)), metrics);
    for (const change of changesSince(second)) change.RefreshRecalcData();
    const changed = drawingsOfChanges(changesSince(before));
    keepLinkedTexts(changed);
    const written = new Map<DrawingBase, boolean>();
    for (const drawing of drawings) {
      const { graphicObject: object } = drawing;
      if (!object || !changed.has(object)) continue;
      object.recalculate();
      drawing.takeFrame(metrics);
      if (drawing instanceof SheetControl) this.keepControl(drawing);
      else written.set(drawing, true);
    }
    if (written.size) setDrawings(sheet, sheet.Drawings, written);
  }

  /**
   * Others have moved what own connectors join, or have joined what the person has moved at that moment: the connectors lead
   * there again. He may look at another sheet by now.
   */
  followOthers(own: readonly SpreadsheetHistoryItem[]): void {
    const { sheet: shown, metrics, workbook } = this.view;
    for (const sheet of workbook?.aWorksheets ?? []) {
      const numbers = numbersOfItems(own.filter(({ SheetId }) => SheetId === sheet.getId()));
      if (!numbers.size) continue;
      const sizes = sheet === shown ? metrics! : new SheetMetrics(sheet);
      joinConnectors(sheet.Drawings.flatMap(({ graphicObject }) => graphicObject ?? []));
      const before = sheetHistory().LastItems.length;
      followLoose(laidOut(sheet.Drawings, sizes), (one) => numbers.has(one.getFormatId() ?? 0));
      if (sheetHistory().LastItems.length > before) this.settle(before, sizes);
    }
  }

  /** What was moved over the edge comes back onto the sheet, and connectors with it. */
  private keepOnSheet(changed: ReadonlySet<CGraphicObjectBase>, metrics: SheetMetrics): void {
    const beyond = this.reachable.filter((drawing) => {
      const { graphicObject: object } = drawing;
      return object && changed.has(object) && !isConnector(object) && drawing.isBeyondSheet(metrics);
    });
    if (!beyond.length) return;
    const moveBack = (): void => {
      for (const drawing of beyond) drawing.moveOntoSheet(metrics);
    };
    const objects = beyond.map(({ graphicObject }) => graphicObject!);
    changeConnected(this.controller, moveBack, objects);
  }

  /**
   * Rows and columns have other sizes: drawings that don't stretch with their cells keep theirs, those that stay where they are
   * find other cells under them, and connectors go on to lead to what they join. It belongs to the step that did it.
   */
  keepFrames(): void {
    const { sheet } = this.view;
    const isSized = sheetHistory().LastItems.some(({ Type }) => sizing.includes(Type));
    if (!sheet || !isSized || !(this.drawings.length || controlsOf(sheet).length)) return;
    const next = new SheetMetrics(sheet);
    this.keepFixed(sheet, next);
    this.joinDrawings();
    const shown = this.drawings.filter(({ isShown }) => isShown);
    const before = sheetHistory().LastItems.length;
    followPlaced(
      shown.map(({ graphicObject }) => graphicObject!),
      () => {
        for (const drawing of shown) drawing.place(next);
      },
    );
    if (sheetHistory().LastItems.length > before) this.settle(before, next);
  }
  private keepFixed(sheet: Worksheet, next: SheetMetrics): void {
    const fixed = [...sheet.Drawings, ...controlsOf(sheet)].filter(({ isFixed, isShown }) => isFixed && isShown);
    const written = new Map<DrawingBase, boolean>();
    for (const drawing of fixed) {
      if (!drawing.keepFrame(next)) continue;
      if (drawing instanceof SheetControl) this.keepControl(drawing);
      else written.set(drawing, false);
    }
    if (written.size) setDrawings(sheet, sheet.Drawings, written);
  }

  /** The same control is another one after each change. */
  private keepControl(control: SheetControl): void {
    this.followControl(control, keepDrawing(control));
  }
  private followControl(control: SheetControl, next: SheetControl): void {
    this.controls = this.controls.map((one) => (one === control ? next : one));
  }

  /** Drawings that came with copied cells are as large as they were among others. */
  keepSizes(known: ReadonlySet<DrawingBase>): void {
    const { sheet } = this.view;
    const added = sheet?.Drawings.filter(
      (drawing) => drawing.Type === c_oKweCellAnchorType.cellanchorTwoCell && !known.has(drawing),
    );
    if (!sheet || !added?.length) return;
    const next = new SheetMetrics(sheet);
    const sized = added.filter((drawing) => drawing.isShown && drawing.keepFrame(next, true));
    if (sized.length) setDrawings(sheet, sheet.Drawings, new Map(sized.map((drawing) => [drawing, false])));
  }

  useDrawing(...use: Parameters<NonNullable<DrawingSurface['useDrawing']>>): void {
    this.view.slicers.use(...use);
  }

  getVisibleBox(): Box {
    const { view } = this;
    const [pane] = view.panes();
    if (!pane || !view.metrics) return { x: 0, y: 0, w: 0, h: 0 };
    const scale = mmPerPixel / view.zoom;
    return view.metrics.drawn({
      x: pane.x * mmPerPixel,
      y: pane.y * mmPerPixel,
      w: pane.width * scale,
      h: pane.height * scale,
    });
  }
  getPlaceOfShape(width: number): { x: number; y: number } {
    return this.texts.placeOfShape(width);
  }
  canEdit(): boolean {
    return this.view.listener.canEdit();
  }
  updateOverlay(): void {
    this.view.requestOverlay();
  }
  showCursor(cursor: string): void {
    this.view.scroller.style.cursor = cursor;
  }
  showDrawingObjects(): void {
    this.view.requestPaint();
  }
  sendGraphicObjectProps(): void {
    this.view.onDrawings();
  }
  onSelectionChanged(): void {
    this.pointer.takeKeys();
  }
  getTargetContent(): CDocumentContentBase | null {
    return this.texts.targetContent;
  }
  enterText(text: CDocumentContentBase | null): void {
    this.texts.enter(text);
  }
  placeCursor(x: number, y: number, page: number): void {
    this.texts.placeCursor(x, y, page);
  }
  followLink(target: string): void {
    const { view } = this;
    const place = target.startsWith('#') && view.sheet ? findPlace(view.sheet, target.slice(1)) : null;
    if (!place) {
      editor?.sendEvent('kwe_onHyperlinkClick', target);
      return;
    }
    if (place.sheet !== view.sheet) view.showSheet(place.sheet.getIndex());
    view.select(place.range);
    view.reveal(place.range);
  }
  runMacro(name: string): void {
    editor?.sendEvent('kwe_onRunMacro', name);
  }
  getParentObjects(): ParentObjects {
    return groundOf(this.view.sheet!).getParentObjects();
  }
  readonly hasRubberBand = false;
  readonly hasTextsBelow = true;

  // Painting

  /** Where the sheet's corner is in the view, for the pane that shows a place of the sheet; null where none does. */
  originAt(x: number, y: number): { left: number; top: number } | null {
    const { view } = this;
    const [across, down] = [Math.abs(x) / mmPerPixel, y / mmPerPixel];
    const pane = view
      .panes()
      .findLast(
        (one) =>
          across >= one.x &&
          across <= one.x + one.width / view.zoom &&
          down >= one.y &&
          down <= one.y + one.height / view.zoom,
      );
    return pane ? { left: view.sideways(pane.left - pane.x * view.zoom), top: pane.top - pane.y * view.zoom } : null;
  }

  /** Frames and handles, what is dragged, and the selected text. */
  paint(context: CanvasRenderingContext2D): void {
    const { view } = this;
    const ratio = KweBrowser.retinaPixelRatio;
    const scale = view.zoom / mmPerPixel;
    this.texts.paintCaret();
    if (!this.isActive && !this.controller.isBusy && !this.controller.marks.size) return;
    for (const pane of view.panes()) {
      context.save();
      context.beginPath();
      context.rect(view.sideways(pane.left, pane.width), pane.top, pane.width, pane.height);
      context.clip();
      const page = {
        left: view.sideways(pane.left - pane.x * view.zoom),
        top: pane.top - pane.y * view.zoom,
        width: overlaySize * scale,
        height: overlaySize * scale,
        Width: overlaySize,
        Height: overlaySize,
      };
      this.texts.paintSelection(context, page, scale);
      this.controller.drawOverlay(new CAutoshapeTrack(context, 0, page, ratio));
      context.restore();
    }
  }
}
