/*
 * Gives scripts of presentations the `Api` object through which they reach the open presentation
 * and make slides, placeholders, tables, charts, groups and word art. Entries in the table given
 * to `addWrapperMethods` pair argument readers with a body that receives what those readers made
 * of the script's values. Factories shared with the other builders are spread into the same table,
 * so a later entry of the same name replaces an earlier one. The bodies ask `presentationOf()` for
 * the model when they are called. Tables, charts and word art pass through `ofCurrentSlide` before
 * they are wrapped, and a script places them afterwards, for example with `AddObject`.
 */
import { g_oTableId } from '../../common/base/globals.ts';
import { argument, list, number, text, whole, wrapped } from '../../common/builder/arguments.ts';
import { builder_CreateChart } from '../../common/builder/charts.ts';
import { commonFactories } from '../../common/builder/factories.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { Ph } from '../../common/format/shape/nonVisual.ts';
import { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { ApiChart, ApiGroup } from '../../word/builder/drawingClasses.ts';
import { size } from '../../word/builder/drawingMethods.ts';
import { ApiDocumentContent, ApiDrawing, ApiParagraph, ApiRun } from '../../word/builder/frame.ts';
import { createWordArt, drawingFactories, wordArtArguments } from '../../word/builder/newDrawings.ts';
import { CDocumentContent } from '../../word/content/CDocumentContent.ts';
import { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { CTable } from '../../word/table/CTable.ts';
import { mostCells } from '../../word/table/tableStructure.ts';
import { MasterSlide } from '../model/MasterSlide.ts';
import { ApiSlideCursor } from './cursor.ts';
import { private_checkPlaceholders, private_GetPlaceholderInnerType } from './drawings.ts';
import {
  ApiLayout,
  ApiMaster,
  ApiPlaceholder,
  ApiPresentation,
  ApiSlide,
  ApiSlideBase,
  ApiTable,
  GetApiDrawing,
  presentationOf,
} from './frame.ts';
import { slidesFromJson } from './json.ts';
import { ApiSelection } from './selection.ts';
import { isPlaced } from './slides.ts';
import { themeFactories } from './themes.ts';

/** What scripts of presentations begin with. What they make stands on no slide until they put it there. */
export class SlidesApi extends Wrapper {}

/** A new drawing belongs to the slide that is shown: it has the colours and fonts of its theme. */
function ofCurrentSlide<Drawing extends CGraphicObjectBase>(drawing: Drawing): Drawing {
  // With no slide at `CurPage` the parent becomes null, not undefined. The slide's `spTree` is
  // left alone: having a parent and being placed are two things, and code that needs the second
  // asks `isPlaced`.
  const { Slides, CurPage } = presentationOf();
  drawing.setParent(Slides[CurPage] ?? null);
  return drawing;
}

const api = methodFor<SlidesApi>();
addWrapperMethods('Api', SlidesApi, 'api', {
  GetPresentation: api([], () => new ApiPresentation(presentationOf())),
  GetSelection: api([], () => new ApiSelection()),
  GetCursor: api([], () => new ApiSlideCursor()),
  CreateParagraph: api([], () => new ApiParagraph(presentationOf().createParagraph())),
  CreateRun: api([], () => new ApiRun(presentationOf().createParagraph().createRun())),
  /** After a layout, or after that which would come next. */
  CreateSlide: api(
    [argument('ApiLayout', (one) => (one instanceof ApiLayout ? one : undefined), null as ApiLayout | null)],
    (_api, layout) => {
      const model = presentationOf();
      // A missing layout falls through to the model's next one. The slide is made but not yet part
      // of the presentation; `AddSlide` puts it there.
      return new ApiSlide(model.createSlide(layout?.Layout ?? model.getNextLayout()));
    },
  ),
  CreatePlaceholder: api([text('body')], (_api, kind) => {
    const place = new Ph();
    // A word that the table of kinds lacks gives a body placeholder, so a misspelt kind raises no
    // error.
    place.setType(private_GetPlaceholderInnerType(kind));
    return new ApiPlaceholder(place);
  }),
  /** Numbers the places of one kind that a slide, a layout or a master has. */
  private_checkPlaceholders: api(
    [wrapped([ApiSlideBase]), wrapped([ApiPlaceholder])],
    (_api, { model }, { Placeholder }) => {
      // An undefined type becomes null because the kinds are compared strictly, and a placeholder
      // without a type has to match others without one.
      private_checkPlaceholders(model, Placeholder.type ?? null);
      return true;
    },
    { refused: false },
  ),
  ...commonFactories,
  ...drawingFactories<SlidesApi>(ofCurrentSlide, false),
  CreateGroup: api([list([])], (_api, given) => {
    if (!given.length) throw new Error('The drawings parameter must be a non empty array');
    // What is no `ApiDrawing` drops out here, and the shorter list gives it away on the next line:
    // of three values with one string among them two remain, and 2 < 3 throws.
    const drawings = given.flatMap((one) => (one instanceof ApiDrawing ? one.Drawing : []));
    if (drawings.length < given.length || drawings.some(isPlaced)) throw new Error('All drawings must be in document');
    const model = presentationOf();
    for (const drawing of drawings) drawing.recalculate();
    // Without a controller for the current page there is no group, and the script gets null
    // instead of an error.
    const group = model.getGraphicController(model.CurPage)?.getGroup(drawings);
    return group ? new ApiGroup(group) : null;
  }),
  CreateTable: api([whole(1, 63), whole(1, 32_767)], (_api, columns, rows) => {
    // The bounds of the two arguments alone would let 63 × 32,767 = 2,064,321 cells through. The
    // product is checked before anything is created, so a refusal leaves nothing behind.
    if (columns * rows > mostCells) return null;
    const model = presentationOf();
    const width = model.Width * (2 / 3);
    // The table wants its container when it is constructed, so it is built inside the callback
    // that receives it.
    const frame = model.createFrame(width, (content) => {
      // Equal shares that add up to the width of the frame: a slide 300 wide gives a frame of 200,
      // and four columns of 50 each.
      const grid = Array.from({ length: columns }, () => width / columns);
      const table = new CTable(model.DrawingDocument, content, true, rows, columns, grid, true);
      if (model.DefaultTableStyleId) table.Set_TableStyle(model.DefaultTableStyleId);
      return table;
    });
    return new ApiTable(ofCurrentSlide(frame));
  }),
  CreateChart: api(
    [text(), list(), list([]), list([]), size, size, whole(undefined, undefined, 0), list([])],
    (_api, type, values, names, categories, width, height, style, formats) => {
      const chart = builder_CreateChart(width, height, type, categories, names, values, style, formats);
      // An empty result of the chart builder goes to the script as it is; wrapping it would hide
      // the failure.
      return chart && new ApiChart(ofCurrentSlide(chart));
    },
  ),
  /** Letters as a picture, in the middle of the slide unless a script says where. */
  CreateWordArt: api(
    [...wordArtArguments, number(-1), number(-1)],
    (_api, look, text, warp, ground, line, rotation, width, height, left, top) => {
      const { Width, Height } = presentationOf();
      // Values above -1 count as given, so 0 means the left edge. Otherwise the free space is
      // halved: a picture 100 wide on a slide 300 wide starts at (300 - 100) / 2 = 100. The line
      // below does the same for the height.
      const x = left > -1 ? left : (Width - width) / 2;
      const y = top > -1 ? top : (Height - height) / 2;
      const art = createWordArt({ look, text, warp, ground, line, rotation }, { x, y, width, height }, false);
      return new ApiDrawing(ofCurrentSlide(art));
    },
  ),
  /** Slides from `SlidesToJSON`, for this presentation or another one. */
  FromJSON: api([text()], (_api, json) => slidesFromJson(json)),
  ...themeFactories,
  GetByInternalId: api([text()], (_api, id): Wrapper | null => {
    // An id can belong to objects of many kinds, so the class decides on the wrapper. What matches
    // none of the four checks, or is not found, gives null.
    const found = g_oTableId.Get_ById<object>(id);
    if (found instanceof CDocumentContent) return new ApiDocumentContent(found);
    if (found instanceof Paragraph) return new ApiParagraph(found);
    if (found instanceof CGraphicObjectBase) return GetApiDrawing(found);
    return found instanceof MasterSlide ? new ApiMaster(found) : null;
  }),
});
