/*
 * Declares how the 3-D settings of a drawing go into JSON and come back, from a single rotation up
 * to a whole scene and a solid body. Each node joins a factory for an empty object with rows that
 * tie a JSON key to a field and to the codec of its value. A finished node is itself the codec of
 * rows in larger nodes, so the smaller ones must be declared first: the constants are evaluated in
 * order when the module loads.
 */
import {
  BevelPresetType,
  LightRigDirection,
  LightRigType,
  PresetCameraType,
  PresetMaterialType,
} from '../../../common/base/codes/binary/presentationBinary.ts';
import {
  Backdrop,
  BackdropAnchor,
  BackdropNorm,
  BackdropUp,
  Bevel,
  Camera,
  LightRig,
  Rot3d,
  Scene3d,
  Sp3d,
} from '../../../common/shapes/binary/space3d.ts';
import { node, number, rowsOf, words } from '../base/node.ts';
import { colorNode } from './colors.ts';

// How a drawing stands in space. All numbers are those of files.

const turn = rowsOf<Rot3d>();
export const rotation = node(
  () => new Rot3d(),
  (['lat', 'lon', 'rev'] as const).map((name) => turn(name, name, number)),
);

const view = rowsOf<Camera>();
export const camera = node(
  () => new Camera(),
  [
    view('rot', 'rot', rotation),
    view('fov', 'fov', number),
    view('prst', 'prst', words(PresetCameraType)),
    view('zoom', 'zoom', number),
  ],
);
const light = rowsOf<LightRig>();
export const lightRig = node(
  () => new LightRig(),
  [
    light('rot', 'rot', rotation),
    light('dir', 'dir', words(LightRigDirection)),
    light('rig', 'rig', words(LightRigType)),
  ],
);

const point = rowsOf<BackdropAnchor>();
export const backdropAnchor = node(
  () => new BackdropAnchor(),
  (['x', 'y', 'z'] as const).map((name) => point(name, name, number)),
);
/**
 * Norm and up vectors have the same three components, so one set of rows, typed by the union of
 * both classes, serves both nodes below. A row that fits only one of them can't be added to parts.
 */
const vector = rowsOf<BackdropNorm | BackdropUp>();
const parts = (['dx', 'dy', 'dz'] as const).map((name) => vector(name, name, number));
export const backdropNorm = node(() => new BackdropNorm(), parts);
export const backdropUp = node(() => new BackdropUp(), parts);
const plane = rowsOf<Backdrop>();
export const backdrop = node(
  () => new Backdrop(),
  [plane('anchor', 'anchor', backdropAnchor), plane('norm', 'norm', backdropNorm), plane('up', 'up', backdropUp)],
);

const seen = rowsOf<Scene3d>();
export const scene = node(
  () => new Scene3d(),
  [seen('backdrop', 'backdrop', backdrop), seen('camera', 'camera', camera), seen('lightRig', 'lightRig', lightRig)],
);

const edge = rowsOf<Bevel>();
export const bevel = node(
  () => new Bevel(),
  [edge('w', 'w', number), edge('h', 'h', number), edge('prst', 'prst', words(BevelPresetType))],
);
const body = rowsOf<Sp3d>();
/**
 * Both bevels share one node and both colours one codec, so a change to either of those shows in
 * two keys at once.
 */
export const solid = node(
  () => new Sp3d(),
  [
    body('bevelB', 'bevelB', bevel),
    body('bevelT', 'bevelT', bevel),
    body('contourClr', 'contourClr', colorNode),
    body('extrusionClr', 'extrusionClr', colorNode),
    body('contourW', 'contourW', number),
    body('extrusionH', 'extrusionH', number),
    body('prstMaterial', 'prstMaterial', words(PresetMaterialType)),
    body('z', 'z', number),
  ],
);
