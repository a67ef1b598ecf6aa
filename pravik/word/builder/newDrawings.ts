/*
 * Makes pictures, shapes, embedded objects and letters drawn as pictures for scripts. The argument
 * readers at the top check what a script gives and turn sizes from EMUs into millimetres, so the
 * code below them works in millimetres. The factories build a drawing, pass it through the
 * caller's `prepare`, and wrap what comes back. Word art goes another way: `createWordArt` gives
 * back the bare shape, and its caller has to wrap and place it. Fills and outlines are duplicated
 * on their way in, so a drawing doesn't share them with the script's own objects.
 */
import { text_fit_No } from '../../common/base/codes/binary/presentationBinary.ts';
import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import { argument, text } from '../../common/builder/arguments.ts';
import {
  type ApiFill,
  type ApiStroke,
  createNoFill,
  createStroke,
  fillOr,
  strokeOr,
} from '../../common/builder/fills.ts';
import { pictureOf } from '../../common/builder/pictures.ts';
import { type Argument, methodFor } from '../../common/builder/wrapper.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import type { CLn } from '../../common/format/lines/CLn.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { builder_CreateShape } from '../../common/shapes/create/builder_CreateShape.ts';
import { createOleObject } from '../../common/shapes/create/createOleObject.ts';
import { createTextArt, isKnownPreset } from '../../common/shapes/create/createShape.ts';
import { textWarpPresets } from '../../common/shapes/geometry/presetData.ts';
import { CreatePrstTxWarpGeometry } from '../../common/shapes/geometry/presets.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../common/shapes/objects/CShape.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { ApiImage, ApiOleObject, ApiShape } from './drawingClasses.ts';
import { size } from './drawingMethods.ts';
import { ApiTextPr } from './textPr.ts';

// New drawings of scripts, in texts and on slides. They stand nowhere until a script puts them there.

const inch = 914_400;
/**
 * At 96 pixels to the inch, 25.4 mm make 96 pixels.
 */
const pixelsPerMM = 96 / 25.4;
/**
 * Two inches in EMUs, or 50.8 mm.
 */
const wordArtSize = 1_828_800;

/**
 * Both the script's value and `usual` are in EMUs, and the result is in millimetres: 914400
 * becomes 25.4. Zero, negative numbers and NaN fail the test `value > 0`.
 */
const sizeOr = (usual: number) =>
  argument(
    'Emus',
    (value) => (typeof value === 'number' && value > 0 ? value * g_dKoef_emu_to_mm : undefined),
    usual * g_dKoef_emu_to_mm,
  );
/** The name of a new shape. */
export const shapePreset = (...usual: [usual?: string]): Argument<string> =>
  argument('ShapePreset', (value) => (typeof value === 'string' && isKnownPreset(value) ? value : undefined), ...usual);
const plainWarp = 'textNoShape';
/**
 * The name must match exactly, case included. `plainWarp` is put in front of the table's names so
 * that a script may also name the default itself.
 */
const warp = argument(
  'TextWarp',
  (value) => [plainWarp, ...Object.keys(textWarpPresets)].find((name) => name === value),
  plainWarp,
);
/**
 * An empty text is refused like a value of another type, though `usual` itself may be empty.
 */
const wordOr = (usual: string) =>
  argument('string', (value) => (typeof value === 'string' && value ? value : undefined), usual);
const fill = fillOr();
const stroke = strokeOr();

/** What a script gave, or nothing that is seen. */
const fillOf = (ground: ApiFill | null): CUniFill => (ground ?? createNoFill()).UniFill.createDuplicate();
/**
 * Without a stroke from the script, the line has width 0 and no fill, so no outline shows.
 */
const lineOf = (line: ApiStroke | null): CLn => (line ?? createStroke(0, createNoFill())).Ln.createDuplicate();

/** Makes a drawing ready for where this kind of document has them. */
type Prepare = <Drawing extends CGraphicObjectBase>(drawing: Drawing, width: number, height: number) => Drawing;

/**
 * `prepare` decides how a drawing fits its kind of document, and `isText` is handed on to the
 * making of shapes. The wrapper must get the result of `prepare`, which need not be the object
 * passed in.
 */
export const drawingFactories = <Api>(prepare: Prepare, isText: boolean) => {
  const api = methodFor<Api>();
  return {
    /** The look of a text, for whatever takes one. */
    CreateTextPr: api([], () => new ApiTextPr(new CTextPr())),
    CreateImage: api([text(), size, size], (_api, address, width, height) => {
      // Without a picture name nothing is built, and the script gets that empty result itself.
      const name = pictureOf(address);
      return name && new ApiImage(prepare(createImage(name, 0, 0, width, height), width, height));
    }),
    CreateShape: api(
      [shapePreset('rect'), sizeOr(inch), sizeOr(inch), fill, stroke],
      (_api, preset, width, height, ground, line) => {
        const look = [fillOf(ground), lineOf(line)] as const;
        const shape = builder_CreateShape(preset, width, height, ...look, null, null, null, isText);
        return new ApiShape(prepare(shape, width, height));
      },
    ),
    CreateOleObject: api([wordOr(''), size, size, text(), wordOr('')], (_api, address, width, height, data, id) => {
      // Both the picture's address and the application's id are needed; if either is empty, the
      // picture isn't even looked up and the script gets null.
      const picture = address && id ? pictureOf(address) : null;
      if (!picture) return null;
      // The object stores its size in whole pixels beside the millimetres: 10 mm gives 37.8,
      // rounded to 38.
      const [pixWidth, pixHeight] = [width, height].map((one) => Math.round(one * pixelsPerMM)) as [number, number];
      const made = createOleObject({ width, height, pixWidth, pixHeight, picture, data, applicationId: id }, 0, 0);
      return new ApiOleObject(prepare(made, width, height));
    }),
  };
};

/** What letters as a picture are made from. The rotation is in degrees. */
export const wordArtArguments = [
  argument('ApiTextPr', (one) => (one instanceof ApiTextPr ? one : undefined), null as ApiTextPr | null),
  text(''),
  warp,
  fill,
  stroke,
  argument('number', (value) => (typeof value === 'number' && value >= 0 ? value : undefined), 0),
  sizeOr(wordArtSize),
  sizeOr(wordArtSize),
] as const;

interface WordArt {
  readonly look: ApiTextPr | null;
  readonly text: string;
  readonly warp: string;
  readonly ground: ApiFill | null;
  readonly line: ApiStroke | null;
  readonly rotation: number;
}

export function createWordArt(art: WordArt, place: Parameters<typeof createTextArt>[1], isText: boolean): CShape {
  const shape = createTextArt(art.text, place, isText);
  shape.spPr!.setFill(fillOf(art.ground));
  shape.spPr!.setLn(lineOf(art.line));
  shape.changeBodyPr((bodyPr) => {
    bodyPr.prstTxWarp = CreatePrstTxWarpGeometry(art.warp);
    // It keeps the size that the script gives it.
    if (bodyPr.textFit) bodyPr.textFit.type = text_fit_No;
  });
  // Scripts give degrees and the shape keeps radians: 90 becomes about 1.571. With 0 the transform
  // isn't touched.
  if (art.rotation) shape.spPr!.xfrm!.setRot((art.rotation * Math.PI) / 180);
  // This counts on `createTextArt` having put the letters into the first item of the first
  // paragraph. The script's look is applied to that run last, over what it already has.
  const run = shape.getDocContent()!.GetFirstParagraph()!.Content[0] as ParaRun;
  if (art.look) run.Apply_Pr(art.look.TextPr);
  return shape;
}
