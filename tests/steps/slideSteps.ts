/*
 * Holds the table of what can be done to slides, each act with a weight, and draws random steps
 * from it. A step is a name with three numbers, which the acts cut down by remainders to whatever
 * choice they have at that moment. Acts go through the api, the controller of the shown slide or
 * the presentation, and build on the selection that earlier acts left. Most do nothing if that
 * doesn't suit them, and an act that returns a string reports a fault. Helpers for measuring
 * drawings and for copies from another presentation are shared with the runs that play the steps.
 */
import { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import { text_fit_Auto } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { c_oKweChartLegendShowSettings } from '#pravik/common/base/codes/charts.ts';
import { c_oKweClipboardDataFormat } from '#pravik/common/base/codes/clipboard.ts';
import { c_oKweFill } from '#pravik/common/base/codes/drawing.ts';
import { readChartData, writeChartData } from '#pravik/common/charts/commands/chartData.ts';
import { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import type { SourceCells } from '#pravik/common/charts/model/data.ts';
import { newChart } from '#pravik/common/charts/presets/newChart.ts';
import { kwe_CShadowProperty } from '#pravik/common/format/effects/kwe_CShadowProperty.ts';
import { CPosition, kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { kwe_CFillSolid, kwe_CShapeFill } from '#pravik/common/format/interface/fills.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
import { kwe_CStroke } from '#pravik/common/format/interface/strokes.ts';
import { ExecuteNoHistory } from '#pravik/common/history/ExecuteNoHistory.ts';
import type { DrawingObjectsController } from '#pravik/common/interaction/DrawingObjectsController.ts';
import { handlesOf } from '#pravik/common/interaction/handles.ts';
import { CGeometryEditSelection } from '#pravik/common/interaction/states/adding/CGeometryEditSelection.ts';
import { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import { isConnector } from '#pravik/common/shapes/connectors/connectionParams.ts';
import { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '#pravik/common/shapes/objects/CImageShape.ts';
import { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import { toFrame } from '#pravik/common/shapes/objects/objectBounds.ts';
import { createDiagram } from '#pravik/common/smartart/presets/createDiagram.ts';
import { presets } from '#pravik/common/smartart/presets/layouts.ts';
import { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import { CMouseEventHandler } from '#pravik/common/view/pointer/mouse.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { CTableProp } from '#pravik/word/interface/tableRecords.ts';
import { sitesOf } from './connectors.ts';
import { otherSlide, paintingsOf } from './slidePaintings.ts';
import { clipboard, type Step, steps as textSteps } from './textSteps.ts';

/** What somebody does who makes slides. */
type Act = (api: kwe_slides_api, a: number, b: number, c: number) => unknown;

/**
 * The remainder makes any whole number from 0 up fit: 7 in a list of three takes index 1. An empty
 * list gives undefined in spite of the type, so callers whose list may be empty look at its length
 * first.
 */
const pick = <T>(list: readonly T[], choice: number): T => list[choice % list.length]!;
/** Nobody can choose the one that a file has put where it likes. */
const { layout: _, ...legendPlaces } = c_oKweChartLegendShowSettings;
const legends = Object.values(legendPlaces);
/**
 * Only the fields given are set; the others stay as the constructor leaves them.
 */
const settings = (values: Partial<kwe_CImgProperty>): kwe_CImgProperty => Object.assign(new kwe_CImgProperty(), values);

/**
 * The void drops what the act returns, so an act wrapped this way can't report a fault. One that
 * has to must take the api itself, as sizeBack and copyLook do.
 */
const onSlide =
  (act: (controller: DrawingObjectsController, a: number, b: number, c: number) => unknown): Act =>
  (api, a, b, c) =>
    void act(api.getGraphicController()!, a, b, c);
const withModel =
  (act: (presentation: CPresentation, a: number, b: number, c: number) => unknown): Act =>
  (api, a, b, c) =>
    void act(api.presentation!, a, b, c);
const looks =
  (make: (a: number, b: number) => Partial<kwe_CShapeProperty>): Act =>
  (api, a, b) =>
    api.ShapeApply(Object.assign(new kwe_CShapeProperty(), make(a, b)));

/**
 * Spreads one number over three channels: 100 gives 100, 188 and 28, since 700 and 3100 are taken
 * modulo 256.
 */
const colorOf = (a: number): kwe_CColor => new kwe_CColor(a % 256, (a * 7) % 256, (a * 31) % 256);
function fillOf(a: number): kwe_CShapeFill {
  const { FILL_TYPE_NOFILL, FILL_TYPE_SOLID } = c_oKweFill;
  // One number in five means no fill, and then there is no colour to hand over either.
  const isNone = a % 5 === 0;
  const fill = isNone ? null : Object.assign(new kwe_CFillSolid(), { color: colorOf(a) });
  return Object.assign(new kwe_CShapeFill(), { type: isNone ? FILL_TYPE_NOFILL : FILL_TYPE_SOLID, fill });
}

/** What was copied in another presentation. */
const foreignCopies: string[] = [];
/**
 * The list is emptied and filled in place, so a second run replaces the copies of the first and
 * doesn't add to them.
 */
export const bringCopies = (copies: readonly string[]): void => void foreignCopies.splice(0, Infinity, ...copies);
/** Copies slides, drawings and a text of a presentation that looks otherwise. */
export function copyForeign(api: kwe_slides_api): string[] {
  const presentation = api.presentation!;
  // Colours and fonts change before anything is copied, so that the copies bring a look that
  // differs from the presentation they are pasted into.
  api.kwe_changeColorSchemeByIdx(3);
  api.kwe_changeThemeFonts(api.kwe_getFontSchemes()[2]!);
  // The flag decides whether the copy step means the slide or what is selected on it. It's put
  // back at once, as the next copy may mean the other.
  const copied = (isSlide: boolean): string => {
    api.isSlideMeant = isSlide;
    textSteps['copy']!(api, 0, 0, 0);
    api.isSlideMeant = false;
    return clipboard.get(c_oKweClipboardDataFormat.Internal)!;
  };
  // Each slide gives two copies, itself and all that is on it. With the one of all slides together
  // at the end, two slides make five.
  const copies = presentation.Slides.flatMap((_slide, index) => {
    presentation.showSlide(index);
    const slide = copied(true);
    presentation.SelectAll();
    return [slide, copied(false)];
  });
  api.kwe_chooseSlides(presentation.Slides.map((_slide, index) => index));
  return [...copies, copied(true)];
}

/** All drawings of the shown slide as they stand, with the members of groups. */
export function drawingsOf({ Slides, CurPage }: CPresentation): CGraphicObjectBase[] {
  const { spTree } = Slides[CurPage]!.cSld;
  // Places are brought up to date first, since callers read transforms right away. This runs
  // without history: looking at drawings must not add anything that undo would then have to take
  // back.
  for (const drawing of spTree) ExecuteNoHistory(drawing.recalculate, drawing, [], true);
  return spTree.flatMap((drawing) => [
    drawing,
    ...(drawing instanceof CGroupShape && !(drawing instanceof SmartArt) ? drawing.getArrGraphicObjects() : []),
  ]);
}

/** Its text says how large it is, or at least can be. */
const isGrowing = (drawing: CGraphicObjectBase): boolean =>
  drawing instanceof CGraphicFrame ||
  (drawing instanceof CShape && drawing.getBodyPr().textFit?.type === text_fit_Auto);

/** Where a drawing is seen: three of its corners. */
export const cornersOf = ({ transform, extX, extY }: CGraphicObjectBase): number[] =>
  [toFrame(transform, 0, 0), toFrame(transform, extX, 0), toFrame(transform, 0, extY)].flat();
/**
 * Differences below 0.05 count as none, so 10 and 10.04 are the same and 10 and 10.06 are not. A
 * value without a partner in the other list gives NaN, which is never below the limit, so the two
 * then differ.
 */
export const areSame = (one: readonly number[], other: readonly number[]): boolean =>
  one.every((value, at) => Math.abs(value - other[at]!) < 0.05);

/** Goes down with the button, and up at another place. */
function drag({ presentation }: kwe_slides_api, from: readonly [number, number], way: readonly [number, number]): void {
  const { CurPage: page } = presentation!;
  // One event object serves the whole drag; it counts as locked until the button goes up.
  const mouse = Object.assign(new CMouseEventHandler(), { ClickCount: 1, IsLocked: true });
  const [x, y] = [from[0] + way[0], from[1] + way[1]];
  presentation!.OnMouseDown(mouse, ...from, page);
  // A stop halfway makes the drag pass through a state between. From 100, 50 by the way -20, 10 it
  // moves to 90, 55 and then to 80, 60.
  presentation!.OnMouseMove(mouse, from[0] + way[0] / 2, from[1] + way[1] / 2, page);
  presentation!.OnMouseMove(mouse, x, y, page);
  presentation!.OnMouseUp(Object.assign(mouse, { IsLocked: false }), x, y, page);
}
/**
 * Ways go from -50 to 49 across and from -40 to 39 down, so drags lead in all directions: 130 and
 * 75 give -20 and 35.
 */
const wayOf = (b: number, c: number): [number, number] => [(b % 100) - 50, (c % 80) - 40];

const shapes = [
  'rect',
  'ellipse',
  'line',
  'bentConnector3',
  'rightArrow',
  'wedgeRoundRectCallout',
  'textRect',
  'star5',
];
const charts = [0, 1, 7, 14, 16, 17, 23, 27, 34, 39, 42];
/**
 * Taken from the presets themselves, so a layout added there can be drawn here without another
 * list.
 */
const diagrams = Object.keys(presets);

/**
 * The weight says how often a name stands in the list that is drawn from: select with 20 comes up
 * twenty times as often as diagram with 1. The names are what steps are called by, also in the
 * rules that slides.ts has for single steps.
 */
const acts: Readonly<Record<string, readonly [weight: number, Act]>> = {
  select: [
    20,
    onSlide((controller, a, b) => {
      const drawings = controller.drawingObjects.getDrawingObjects();
      // A cursor in a text is left first, as drawings are to be selected here and not something
      // within the text.
      if (controller.selection.textSelection) controller.leaveLevel();
      // An odd number starts a new selection. An even one keeps the old, which is how several
      // drawings come to be selected for grouping or aligning.
      if (b % 2) controller.resetSelection();
      if (drawings.length) controller.selectObject(pick(drawings, a), 0);
    }),
  ],
  kind: [
    10,
    onSlide((controller, a, b) => {
      const kinds = [CGroupShape, CChartSpace, SmartArt, CGraphicFrame, CImageShape];
      // The first number chooses the kind, the second one of that kind. Kinds that are rare on a
      // slide are reached more often this way than by select, which draws from all drawings alike.
      const drawings = controller.drawingObjects.getDrawingObjects().filter((one) => one instanceof pick(kinds, a));
      if (!drawings.length) return;
      if (controller.selection.textSelection) controller.leaveLevel();
      controller.resetSelection();
      controller.selectObject(pick(drawings, b), 0);
    }),
  ],
  member: [
    6,
    onSlide((controller, a, b) => {
      const groups = controller.drawingObjects.getDrawingObjects().filter((one) => one instanceof CGroupShape);
      // Without a group there is nothing to pick from, and the empty list ends the act below.
      const members = groups.length ? pick(groups, a).getArrGraphicObjects() : [];
      if (members.length) controller.selectMember(pick(members, b), 0);
    }),
  ],
  /** The document to begin with: it's open already. */
  start: [2, () => undefined],
  look: [6, withModel((presentation) => paintingsOf(presentation))],
  all: [6, withModel((presentation) => presentation.SelectAll())],
  text: [10, onSlide((controller) => controller.startEditTextCurrentShape())],
  leave: [4, onSlide((controller) => controller.leaveLevel())],

  shape: [8, (api, a) => api.AddUsualShape(pick(shapes, a))],
  draw: [
    6,
    (api, a, b, c) => {
      // The shape has to be announced before the button goes down, or the drag would act on
      // whatever lies at that place.
      api.StartAddShape(pick(shapes, a));
      drag(api, [b % 250, c % 180], wayOf(b, c));
    },
  ],
  connect: [
    5,
    (api, a, b, c) => {
      const controller = api.getGraphicController()!;
      const sites = sitesOf(drawingsOf(api.presentation!));
      if (!sites.length) return;
      // Both numbers may lead to the same site: of eight, 3 and 11 take the same one, and the drag
      // then has no length.
      const [from, to] = [pick(sites, a), pick(sites, b)];
      // The selection goes first, so the drag begins at the site and not with something that was
      // selected there.
      controller.resetSelection();
      api.StartAddShape(pick(['bentConnector3', 'straightConnector1', 'curvedConnector3'], c));
      drag(api, [from.x, from.y], [to.x - from.x, to.y - from.y]);
    },
  ],
  picture: [
    3,
    withModel((presentation, a, b) =>
      presentation.AddImages([{ src: 'image1.png', Image: { width: 50 + (a % 500), height: 50 + (b % 500) } }]),
    ),
  ],
  chart: [
    2,
    withModel((presentation, a) =>
      presentation.AddNewDrawing(() => newChart(pick(charts, a), { x: 0, y: 0, width: 100, height: 60 }), 100, 60),
    ),
  ],
  diagram: [
    1,
    withModel((presentation, a) =>
      presentation.AddNewDrawing(
        () => createDiagram(pick(diagrams, a), { x: 0, y: 0, width: 100, height: 60 }),
        100,
        60,
      ),
    ),
  ],
  art: [1, (api, a) => api.AddTextArt(a % 20, 'Art')],

  handle: [
    10,
    (api, a, b, c) => {
      const [drawing] = api.getGraphicController()!.getSelectedArray();
      // Steps before this may have changed the drawing without laying it out. The handles are
      // asked for afterwards, so that the mouse goes down where they are now.
      api.getGraphicController()!.layOutSelected();
      const handles = drawing ? handlesOf(drawing) : [];
      if (!handles.length) return;
      const { x, y } = pick(handles, a);
      drag(api, [x, y], wayOf(b, c));
    },
  ],
  move: [8, onSlide((controller, a, b) => controller.moveSelectedObjects((a % 60) - 30, (b % 60) - 30))],
  place: [
    2,
    (api, a, b) => api.ImgApply(settings({ Position: Object.assign(new CPosition(), { X: a % 200, Y: b % 150 }) })),
  ],
  size: [
    3,
    (api, a, b) => api.ImgApply(settings({ Width: 1 + (a % 150), ...(b % 2 ? { Height: 1 + (b % 100) } : {}) })),
  ],
  sizeBack: [
    3,
    (api, a, b) => {
      // Gives one drawing another size and then its old one again. Everything on the slide should
      // be back where it was, and a drawing that isn't is returned as a fault.
      const [drawing, ...others] = api.getGraphicController()!.getSelectedArray();
      // Just one drawing can be tried, as its own width and height are what is put back. With a
      // locked ratio, the two sizes asked for below couldn't both be had.
      if (!drawing || others.length || drawing.isLocked('noChangeAspect')) return undefined;
      const all = drawingsOf(api.presentation!);
      // The size of these isn't theirs to keep: a connector follows what it joins, and a growing
      // drawing follows its text.
      if (isConnector(drawing) || isGrowing(drawing)) return undefined;
      // Corners and size are taken as plain numbers now, because the drawings themselves change
      // with the next two calls.
      const [before, { extX: Width, extY: Height }] = [all.map(cornersOf), drawing];
      api.ImgApply(settings({ Width: 20 + (a % 150), Height: 20 + (b % 100) }));
      api.ImgApply(settings({ Width, Height }));
      // Called for the recalculation alone: the corners compared next must be those after the
      // second change.
      drawingsOf(api.presentation!);
      // A group gets the box around its members once one of them has changed; of two ways that are as good, a line takes one.
      const moved = all.find(
        (one, at) => !(one instanceof CGroupShape || isConnector(one)) && !areSame(cornersOf(one), before[at]!),
      );
      return moved && `${moved.getObjectName()} was at ${before[all.indexOf(moved)]}, now at ${cornersOf(moved)}`;
    },
  ],
  adjust: [
    3,
    (api, a, b, c) => {
      const [drawing] = api.getGraphicController()!.getSelectedArray();
      if (!(drawing instanceof CShape)) return;
      // Laid out first, so the places read next fit the shape as it is now.
      api.getGraphicController()!.layOutSelected();
      const places = drawing.getGeometry()?.ahXYLst ?? [];
      if (!places.length) return;
      const { posX, posY } = pick(places, a);
      // The handle's place counts from the shape's own corner, and the transform turns it into a
      // place on the slide, where the mouse works.
      drag(api, toFrame(drawing.transform, posX, posY), wayOf(b, c));
    },
  ],
  points: [
    3,
    (api, a, b, c) => {
      const controller = api.getGraphicController()!;
      controller.layOutSelected();
      controller.startEditGeometry();
      // Editing may not have begun, for example with nothing suitable selected. Then there is no
      // such mark, and the act ends.
      const marks = [...controller.marks].find((one) => one instanceof CGeometryEditSelection);
      const points = marks?.getOutline().gmEditList ?? [];
      if (!marks || !points.length) return;
      const { x, y } = pick(points, a);
      drag(api, toFrame(marks.shape.transform, x, y), wayOf(b, c));
      // An even number leaves the points open, so the following steps also meet a shape whose
      // outline is being edited.
      if (a % 2) controller.leaveLevel();
    },
  ],
  merge: [2, (api, a) => api.kwe_mergeSelectedShapes(pick(['unite', 'intersect', 'subtract', 'exclude', 'divide'], a))],
  crop: [
    2,
    (api, a) => {
      if (a % 3 === 0) api.kwe_cropFit();
      else if (a % 3 === 1) api.kwe_cropFill();
      else api.kwe_setCropAspect(pick([0.5, 1, 2], a));
      // Cropping ends only for odd numbers; otherwise the next step comes while it is still going
      // on.
      if (a % 2) api.kwe_endCrop();
    },
  ],
  lookOfOther: [
    2,
    (api, a) => {
      // The look may come from any shape or picture of the slide, members of groups included, and
      // even from one that is selected itself.
      const sources = drawingsOf(api.presentation!).filter(
        (one) => one instanceof CShape || one instanceof CImageShape,
      );
      if (sources.length) api.getGraphicController()!.pasteFormatting(pick(sources, a));
    },
  ],
  lock: [1, (api, a) => api.ImgApply(settings({ lockAspect: a % 2 === 0 }))],
  name: [1, (api, a) => api.ImgApply(settings({ Name: `n${a}`, Description: a % 2 ? '' : 'What is seen' }))],
  turn: [4, (api, a) => api.kwe_turnDrawings(pick([90, -90, 30, 45, 180, 17], a))],
  flip: [4, (api, a) => api.kwe_flipDrawings(a % 2 === 0)],
  layer: [4, (api, a) => api.kwe_setDrawingLayer(a % 4)],
  align: [
    3,
    (api, a, b) => api.kwe_alignDrawings(pick(['left', 'center', 'right', 'top', 'middle', 'bottom'], a), b % 2 === 0),
  ],
  distribute: [2, (api, a, b) => api.kwe_distributeDrawings(a % 2 === 0, b % 2 === 0)],
  group: [
    6,
    (api, a) => {
      // Odd numbers group the whole slide; even ones take the selection as earlier steps left it,
      // which may be too little for a group.
      if (a % 2) api.presentation!.SelectAll();
      api.kwe_groupDrawings();
    },
  ],
  ungroup: [5, (api) => api.kwe_ungroupDrawings()],
  remove: [3, onSlide((controller) => controller.remove())],

  fill: [4, looks((a) => ({ fill: fillOf(a) }))],
  line: [
    3,
    looks((a, b) => ({
      stroke: Object.assign(new kwe_CStroke(), { type: 1, width: 0.2 + (b % 5), color: colorOf(a) }),
    })),
  ],
  shadow: [
    2,
    looks((a) => {
      const shadow = new kwe_CShadowProperty();
      shadow.putPreset(pick(['tl', 'br', 'ctr'], a));
      // One number in four takes the shadow away, which null stands for.
      return { shadow: a % 4 ? shadow : null };
    }),
  ],
  outline: [2, looks((a) => ({ type: pick(['roundRect', 'triangle', 'cloud', 'hexagon', 'can'], a) }))],
  fit: [3, looks((a) => ({ textFitType: a % 3 }))],
  columns: [1, looks((a, b) => ({ columnNumber: 1 + (a % 3), columnSpace: b % 9 }))],
  anchor: [1, looks((a, b) => (b % 2 ? { verticalTextAlign: pick([0, 1, 4], a) } : { vert: pick([0, 1, 3, 4], a) }))],

  chartKind: [2, (api, a) => api.kwe_setChartSettings({ type: pick(charts, a) })],
  chartData: [
    3,
    (api, a, b, c) => {
      const [chart, ...others] = api.getSelectedCharts();
      // Other data are written only if exactly one chart is selected and its data can be read.
      const data = chart && !others.length && readChartData(chart);
      if (!data) return;
      // The number of values and the rows in the formulas both come from c and must agree: 7 gives
      // three values, and the range goes from row 2 to row 4.
      const cells = (Formula: string, first: number, isText = false): SourceCells => ({
        Formula,
        NumCache: Array.from({ length: 1 + (c % 5) }, (_, at) => ({ val: isText ? `n${first + at}` : first + at })),
      });
      // With a = 10, b = 5 and c = 7 there are two series over the categories n5, n6 and n7. The
      // first has 10, 11 and 12 in column B, the second 11, 12 and 13 in column C.
      const series = Array.from({ length: 1 + (b % 4) }, (_, at) => {
        // Column A holds the categories, so the series begin with B, which is 66, and reach E at
        // most.
        const column = String.fromCharCode(66 + at);
        const TxCache = { Formula: `Sheet1!$${column}$1`, NumCache: [{ val: `s${a}` }] };
        const [Cat, Val] = ['A', column].map((one) => `Sheet1!$${one}$2:$${one}$${2 + (c % 5)}`) as [string, string];
        return { TxCache, Cat: cells(Cat, b, true), Val: cells(Val, a + at) };
      });
      // Two bytes stand in for the workbook; they change with the step, so undo and redo have
      // something to bring back.
      const workbook = new Uint8Array([a % 256, b % 256]);
      api
        .getGraphicController()!
        .changeDrawings(0, () => writeChartData(chart, { workbook, series, beside: new Map() }));
    },
  ],
  chartLook: [
    2,
    (api, a, b) =>
      api.kwe_setChartSettings(
        pick(
          [
            { title: a % 3 ? `Title ${a}` : '' },
            { legend: pick(legends, a) },
            { hasLabels: a % 2 === 0 },
            { style: a % 8 },
          ],
          b,
        ),
      ),
  ],
  items: [
    3,
    (api, a) =>
      void api.kwe_changeSmartArt(
        pick(['addAfter', 'addBelow', 'promote', 'demote', 'remove', 'moveUp', 'moveDown'] as never[], a),
      ),
  ],

  go: [8, withModel((presentation, a) => presentation.showSlide(a % presentation.Slides.length))],
  addSlide: [3, (api, a) => api.kwe_addSlide(a % 3 ? undefined : a % api.kwe_getLayoutNames().length)],
  copySlide: [2, (api) => api.kwe_duplicateSlides()],
  duplicate: [4, (api) => api.kwe_duplicate()],
  removeSlide: [2, (api) => api.kwe_deleteSlides()],
  moveSlide: [2, (api, a) => void api.kwe_moveSlides(a % (api.presentation!.Slides.length + 1))],
  chooseSlides: [
    1,
    (api, a, b) => api.kwe_chooseSlides([a % api.presentation!.Slides.length, b % api.presentation!.Slides.length]),
  ],
  hide: [1, (api, a) => api.kwe_hideSlides(a % 2 === 0)],
  layout: [2, (api, a) => api.kwe_changeLayout(a % api.kwe_getLayoutNames().length)],
  theme: [1, (api, a, b) => api.kwe_changeTheme(a % api.kwe_getThemeNames().length, b % 2 === 0)],
  colors: [1, (api, a) => api.kwe_changeColorSchemeByIdx(a % api.kwe_getColorSchemes().length)],
  slideSize: [1, (api, a, b) => api.kwe_changeSlideSize(pick([254, 338.667, 190.5], a), pick([190.5, 254], b))],
  ground: [1, (api, a) => api.kwe_setSlideBackground(a % 4 ? fillOf(a) : null)],
  groundOfAll: [1, (api) => api.kwe_setBackgroundOfAll()],
  footers: [
    1,
    (api, a, b) =>
      api.kwe_setSlideFooters(
        { hasNumber: a % 2 === 0, footer: a % 3 ? `Foot ${a}` : null, date: a % 5 ? null : { text: 'today' } },
        b % 2 === 0,
      ),
  ],
  comment: [
    2,
    (api, a) => {
      const record = new kwe_CCommentData();
      record.kwe_putText(`c${a}`);
      api.kwe_addComment(record);
    },
  ],
  removeComments: [1, (api) => api.kwe_RemoveAllComments(false, false)],
  notes: [
    3,
    withModel((presentation) => {
      const text = presentation.getNotesShape(presentation.Slides[presentation.CurPage]!)?.getDocContent();
      if (!text) return;
      // What is selected on the slide is let go before the cursor enters the notes, so that the
      // text steps after this one write there.
      presentation.getGraphicController(presentation.CurPage)?.resetSelectionState();
      presentation.enterContent(text, docpostype_DrawingObjects);
    }),
  ],
  replace: [
    2,
    (api, a, b) => {
      // Hides the helper of the same name within this act.
      const settings = new CSearchSettings();
      settings.SetText(pick(['o', 't', 'Title', 'one'], a));
      // An empty replacement takes the found letters out altogether, which can leave a text with
      // nothing in it.
      api.kwe_replaceText(settings, pick(['', 'oo', 'x'], b), b % 2 === 0);
    },
  ],
  fonts: [1, (api, a) => api.kwe_changeThemeFonts(pick(api.kwe_getFontSchemes(), a))],
  copyWhole: [
    2,
    (api, a, b, c) => {
      api.isSlideMeant = true;
      // Cuts when a is a multiple of 3 and copies otherwise, so slides are also taken away here.
      textSteps[a % 3 ? 'copy' : 'cut']!(api, a, b, c);
      api.isSlideMeant = false;
    },
  ],
  /** The data go the way that they take between two windows. */
  pasteElsewhere: [
    3,
    (api, a, b, c) => {
      api.lastCopy = null;
      textSteps['paste']!(api, a, b, c);
    },
  ],
  /** From a presentation with another theme, which goes along or not. */
  pasteForeign: [
    3,
    (api, a, b, c) => {
      if (!foreignCopies.length) return;
      clipboard.set(c_oKweClipboardDataFormat.Internal, pick(foreignCopies, a));
      api.lastCopy = null;
      // The first number has already chosen the copy, so the paste gets a fixed one.
      textSteps['paste']!(api, 1, b, c);
      // The button for that comes with the paste.
      api.waitingChanges.leavePlace();
      // Half of the pastes keep the look they came with; the others take that of this
      // presentation.
      if (b % 2) api.kwe_keepSourceLook();
    },
  ],
  copyLook: [
    3,
    (api, a, b, c) => {
      const presentation = api.presentation!;
      // The current slide is looked up at each call: before the copying it's the original,
      // afterwards the copy that is then shown.
      const shown = (): string[][] => paintingsOf(presentation, [presentation.Slides[presentation.CurPage]!]);
      const before = shown();
      // Only this slide may be chosen, or several would be copied and the one shown afterwards
      // need not be its copy.
      api.kwe_chooseSlides([presentation.CurPage]);
      if (a % 2) api.kwe_duplicateSlides();
      else {
        // The longer way goes over the clipboard; with lastCopy cleared, the slide has to be read
        // back from its data. Both ways must lead to the same picture.
        api.isSlideMeant = true;
        textSteps['copy']!(api, a, b, c);
        api.isSlideMeant = false;
        api.lastCopy = null;
        textSteps['paste']!(api, 1, b, c);
      }
      // The copy has the next number.
      return presentation.getFooters().hasNumber ? undefined : otherSlide(before, shown());
    },
  ],
  animate: [2, (api, a) => api.kwe_animate(pick(['come', 'go', 'comeByParagraph', null], a))],
  tableStyle: [
    3,
    (api, a) => {
      // As the gallery shows them.
      const styles = Object.keys(api.getTableStyles()!.Style);
      api.tblApply(Object.assign(new CTableProp(), { TableStyle: pick(styles, a) }));
    },
  ],
  transition: [
    2,
    (api, a, b) => {
      // Three times in four the chosen slides get a transition or, with null, lose it; otherwise
      // it goes to all.
      if (b % 4) api.kwe_setTransition(pick([null, 'p:fade', 'p:push', 'p:wipe'], a));
      else api.kwe_setTransitionForAll();
    },
  ],
  time: [1, (api, a) => api.kwe_setSlideTime(a % 3 ? a % 60 : null)],
  ...Object.fromEntries(
    Object.entries({
      type: 20,
      enter: 4,
      backspace: 6,
      delete: 4,
      tab: 3,
      undo: 8,
      redo: 5,
      look: 3,
      list: 2,
      indent: 1,
      table: 2,
      row: 2,
      column: 2,
      removeRow: 1,
      removeColumn: 1,
      removeTable: 1,
      selectCells: 2,
      merge: 2,
      splitCell: 1,
      copy: 4,
      cut: 2,
      paste: 5,
    }).map(([name, weight]): [string, [number, Act]] => [
      `text ${name}`,
      [weight, (api, a, b, c) => textSteps[name]!(api, a, b, c)],
    ]),
  ),
};

/**
 * Runs call the acts by name and need no weights. Text steps carry "text " before their names, so
 * that merge and look can be in both tables without one hiding the other.
 */
export const steps: Readonly<Record<string, Act>> = Object.fromEntries(
  Object.entries(acts).map(([name, [, act]]) => [name, act]),
);
/**
 * A name stands here as many times as its weight says, so an even draw from this list is a
 * weighted draw of acts.
 */
const chances = Object.entries(acts).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));

export function anyStep(random: (count: number) => number): Step {
  // The name is drawn first, then the three numbers, always four calls. The same row of random
  // numbers therefore gives the same steps again.
  return [pick(chances, random(chances.length)), random(1000), random(1000), random(1000)];
}
