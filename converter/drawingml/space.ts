/*
 * Describes the 3-D side of a drawing to the binary format: the scene with camera, light and
 * backdrop, and the body with its depth, bevels, material and colours. Most of it is tables that
 * pair attribute codes with names and value types. The backdrop alone needs code, since its three
 * child elements share one attribute record, and it passes through a temporary flat element in
 * both directions.
 */
import {
  BackdropAttribute,
  BevelAttribute,
  BevelPresetType,
  CameraAttribute,
  LightRigAttribute,
  LightRigDirection,
  LightRigType,
  PresetCameraType,
  PresetMaterialType,
  Rotation3dAttribute,
  Scene3dChild,
  Shape3dAttribute,
  Shape3dChild,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { type Field, group } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { choice, long } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { coloredElement } from './colors.ts';
import { emu, percentage } from './units.ts';

/**
 * Camera and light rig share this, each with the rotation as its item 0.
 */
const rotation = group(
  'a:rot',
  0,
  new Record([
    [Rotation3dAttribute.Latitude, 'lat', long],
    [Rotation3dAttribute.Longitude, 'lon', long],
    [Rotation3dAttribute.Revolution, 'rev', long],
  ]),
);

const B = BackdropAttribute;
/** A point and two directions: elements in files, attributes of one record in the binary. */
const vectors: readonly (readonly [name: string, ...parts: (readonly [name: string, index: number])[]])[] = [
  ['a:anchor', ['x', B.AnchorX], ['y', B.AnchorY], ['z', B.AnchorZ]],
  ['a:norm', ['dx', B.NormDx], ['dy', B.NormDy], ['dz', B.NormDz]],
  ['a:up', ['dx', B.UpDx], ['dy', B.UpDy], ['dz', B.UpDz]],
];
/**
 * Gives nine attributes with names such as `a:norm dx`. The element name has to be part of them,
 * because `a:norm` and `a:up` both have dx, dy and dz.
 */
const plane = new Record(
  vectors.flatMap(([name, ...parts]) => parts.map(([part, at]) => [at, `${name} ${part}`, emu])),
);
const backdrop: Body = {
  framing: plane.framing,
  encode(out, from) {
    const flat = new XmlElement(from.name);
    for (const [name, ...parts] of vectors) {
      // A part that the file lacks is written as 0, so the record gets all nine numbers even if a
      // whole vector is missing.
      for (const [part] of parts) flat.set(`${name} ${part}`, from.child(name)?.get(part) ?? 0);
    }
    plane.encode(out, flat);
  },
  decode(input, length, into) {
    const flat = new XmlElement(into.name);
    plane.decode(input, length, flat);
    for (const [name, ...parts] of vectors) {
      // All three vectors are created, in the order of the table, whatever the record held; absent
      // numbers become 0 here too.
      const vector = into.add(new XmlElement(name));
      for (const [part] of parts) vector.set(part, flat.get(`${name} ${part}`) ?? 0);
    }
    // Children that the record itself left on the temporary element would be lost with it, so they
    // move over, behind the vectors.
    into.children.push(...flat.children);
  },
};

const scene = new Record(null, [
  group(
    'a:camera',
    Scene3dChild.Camera,
    new Record(
      [
        [CameraAttribute.Preset, 'prst', choice(PresetCameraType)],
        [CameraAttribute.FieldOfView, 'fov', long],
        [CameraAttribute.Zoom, 'zoom', percentage],
      ],
      [rotation],
    ),
  ),
  group(
    'a:lightRig',
    Scene3dChild.LightRig,
    new Record(
      [
        [LightRigAttribute.Rig, 'rig', choice(LightRigType)],
        [LightRigAttribute.Direction, 'dir', choice(LightRigDirection)],
      ],
      [rotation],
    ),
  ),
  group('a:backdrop', Scene3dChild.Backdrop, backdrop),
]);

/**
 * Serves the top and the bottom bevel alike; the item code of the enclosing group tells them
 * apart.
 */
const bevel = new Record([
  [BevelAttribute.Width, 'w', emu],
  [BevelAttribute.Height, 'h', emu],
  [BevelAttribute.Preset, 'prst', choice(BevelPresetType)],
]);

const solid = new Record(
  [
    [Shape3dAttribute.Z, 'z', emu],
    [Shape3dAttribute.ExtrusionHeight, 'extrusionH', emu],
    [Shape3dAttribute.ContourWidth, 'contourW', emu],
    [Shape3dAttribute.Material, 'prstMaterial', choice(PresetMaterialType)],
  ],
  [
    group('a:bevelT', Shape3dChild.BevelTop, bevel),
    group('a:bevelB', Shape3dChild.BevelBottom, bevel),
    coloredElement('a:extrusionClr', Shape3dChild.ExtrusionColor),
    coloredElement('a:contourClr', Shape3dChild.ContourColor),
  ],
);

/** From where a drawing is seen and lit. */
export const scene3d = (type: number, name = 'a:scene3d'): Field => group(name, type, scene);

/** How thick a drawing is, and how its edges are cut. */
export const shape3d = (type: number, name = 'a:sp3d'): Field => group(name, type, solid);
