import { drawing_Anchor, WRAPPING_TYPE_NONE } from '../../common/base/codes/documentDrawings.ts';
import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import { anything, argument, list, text, whole } from '../../common/builder/arguments.ts';
import { builder_CreateChart } from '../../common/builder/charts.ts';
import { commonFactories } from '../../common/builder/factories.ts';
import {
  type ApiFill,
  type ApiStroke,
  createNoFill,
  createStroke,
  fillOr,
  strokeOr,
} from '../../common/builder/fills.ts';
import { pictureOf } from '../../common/builder/pictures.ts';
import type { MethodTable } from '../../common/builder/wrapper.ts';
import { methodFor } from '../../common/builder/wrapper.ts';
import { createOleObject } from '../../common/shapes/create/createOleObject.ts';
import { createShape, createTextArt } from '../../common/shapes/create/createShape.ts';
import { CreatePrstTxWarpGeometry } from '../../common/shapes/geometry/presets.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { Api } from './api.ts';
import { ApiChart, ApiGroup, ApiImage, ApiOleObject, ApiShape } from './drawingClasses.ts';
import { size } from './drawingMethods.ts';
import { placeable } from './drawings.ts';
import { ApiDrawing, holderOf, private_GetLogicDocument } from './frame.ts';
import { ApiTextPr } from './textPr.ts';

// New drawings. They stand in no text until a script puts them there.

const inch = 914_400;
const pixelsPerMM = 96 / 25.4;
const wordArtSize = 1_828_800;

const sizeOr = (usual: number) =>
  argument(
    'number',
    (value) => (typeof value === 'number' && value > 0 ? value * g_dKoef_emu_to_mm : undefined),
    usual * g_dKoef_emu_to_mm,
  );
const wordOr = (usual: string) =>
  argument('string', (value) => (typeof value === 'string' && value ? value : undefined), usual);
const fill = fillOr();
const stroke = strokeOr();

/** What a script gave, or nothing that is seen. */
function dress(drawing: CGraphicObjectBase, ground: ApiFill | null, line: ApiStroke | null): void {
  drawing.spPr?.setFill((ground ?? createNoFill()).UniFill.createDuplicate());
  drawing.spPr?.setLn((line ?? createStroke(0, createNoFill())).Ln.createDuplicate());
}

const api = methodFor<Api>();

export const factories: MethodTable = {
  ...commonFactories,
  CreateImage: api([text(), size, size], (_api, address, width, height) => {
    const name = pictureOf(address);
    return name && new ApiImage(placeable(createImage(name, 0, 0, width, height), width, height));
  }),
  CreateShape: api(
    [wordOr('rect'), sizeOr(inch), sizeOr(inch), fill, stroke],
    (_api, preset, width, height, ground, line) => {
      const shape = createShape(preset, { x: 0, y: 0, width, height }, true);
      dress(shape, ground, line);
      return new ApiShape(placeable(shape, width, height));
    },
  ),
  CreateGroup: api([list([])], (_api, given) => {
    if (!given.length) throw new Error('The drawings parameter must be a non empty array');
    const drawings = given.flatMap((one) => (one instanceof ApiDrawing ? one.Drawing : []));
    const document = private_GetLogicDocument();
    if (drawings.length < given.length || drawings.some((one) => holderOf(one)?.IsUseInDocument()))
      throw new Error('All drawings must be in document');
    for (const drawing of drawings) drawing.recalculate();
    const group = document.getGraphicController(document.CurPage)?.getGroup(drawings);
    if (!group) return null;
    const { extX, extY } = group.spPr!.xfrm!;
    const holder = holderOf(placeable(group, extX ?? 0, extY ?? 0))!;
    holder.Set_DrawingType(drawing_Anchor);
    holder.Set_WrappingType(WRAPPING_TYPE_NONE);
    return new ApiGroup(group);
  }),
  CreateChart: api(
    [text(), list(), anything(), anything(), size, size, whole(undefined, undefined, 0), anything()],
    (_api, type, values, names, categories, width, height, style, formats) => {
      const chart = builder_CreateChart(width, height, type, categories, names, values, style, formats);
      return chart && new ApiChart(placeable(chart, width, height));
    },
  ),
  CreateOleObject: api([wordOr(''), size, size, text(), wordOr('')], (_api, address, width, height, data, id) => {
    const picture = address && id ? pictureOf(address) : null;
    if (!picture) return null;
    const [pixWidth, pixHeight] = [width, height].map((one) => Math.round(one * pixelsPerMM)) as [number, number];
    const made = createOleObject({ width, height, pixWidth, pixHeight, picture, data, applicationId: id }, 0, 0);
    return new ApiOleObject(placeable(made, width, height));
  }),
  /** Letters as a picture. The rotation is in degrees. */
  CreateWordArt: api(
    [
      argument('ApiTextPr', (one) => (one instanceof ApiTextPr ? one : undefined), null as ApiTextPr | null),
      text(''),
      wordOr('textNoShape'),
      fill,
      stroke,
      argument('number', (value) => (typeof value === 'number' && value > 0 ? value : undefined), 0),
      sizeOr(wordArtSize),
      sizeOr(wordArtSize),
    ],
    (_api, look, shown, warp, ground, line, rotation, width, height) => {
      const shape = createTextArt(shown, { x: 0, y: 0, width, height }, true);
      dress(shape, ground, line);
      shape.changeBodyPr((bodyPr) => Object.assign(bodyPr, { prstTxWarp: CreatePrstTxWarpGeometry(warp) }));
      if (rotation) shape.spPr!.xfrm!.setRot((rotation * Math.PI) / 180);
      const run = shape.getDocContent()!.GetFirstParagraph()!.Content[0] as ParaRun;
      if (look) run.Apply_Pr(look.TextPr);
      return new ApiDrawing(placeable(shape, width, height));
    },
  ),
};
