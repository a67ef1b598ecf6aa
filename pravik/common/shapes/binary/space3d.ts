/*
 * Declares the properties of scenes and solid bodies twice over: as classes built by
 * `formatRecord`, and as record tables that say which number each field has in the binary.
 * `Scene3d` and `Sp3d` join the two, since their `fromPPTY` and `toPPTY` pass themselves to the
 * tables `scene` and `solid`. These in turn lead to the smaller tables for camera, light,
 * backdrop, bevels and colours. A field that is added to a class is not stored in the binary until
 * its table names it too.
 */
import {
  BackdropAttribute as B,
  BevelAttribute,
  CameraAttribute,
  LightRigAttribute,
  Rotation3dAttribute,
  Scene3dChild,
  Shape3dAttribute,
  Shape3dChild,
} from '../../base/codes/binary/presentationBinary.ts';
import { byte as byteKind, given, long, nested } from '../../base/records/kinds.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import type { PptyReader, PptyWriter } from '../../format/base/ppty.ts';
import { uniColor as colorKind } from '../../format/colors/CUniColor.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import { uniColor } from './colorRecords.ts';
import { byte, child, DrawingRecord, int32 } from './DrawingRecord.ts';

// How a drawing stands in space: from where it is seen and lit, how thick it is and how its edges are cut. Lengths are
// 36,000ths of a millimetre, angles 60,000ths of a degree.

export class Rot3d extends formatRecord({ lat: long, lon: long, rev: long }) {}
const rotation = new DrawingRecord<Rot3d>(
  () => new Rot3d(),
  [
    int32(Rotation3dAttribute.Latitude, 'lat'),
    int32(Rotation3dAttribute.Longitude, 'lon'),
    int32(Rotation3dAttribute.Revolution, 'rev'),
  ],
);
/**
 * Camera and light share this kind, and both store the rotation as their child record 0.
 */
const rot = nested<Rot3d>(() => Rot3d);

/**
 * The three plain fields are attributes in the binary, while the rotation is a record within that
 * of the camera.
 */
export class Camera extends formatRecord({ prst: byteKind, fov: long, zoom: long, rot }) {}
const camera = new DrawingRecord<Camera>(
  () => new Camera(),
  [
    byte(CameraAttribute.Preset, 'prst'),
    int32(CameraAttribute.FieldOfView, 'fov'),
    int32(CameraAttribute.Zoom, 'zoom'),
  ],
  [child(0, 'rot', rotation)],
);

export class LightRig extends formatRecord({ rig: byteKind, dir: byteKind, rot }) {}
const lightRig = new DrawingRecord<LightRig>(
  () => new LightRig(),
  [byte(LightRigAttribute.Rig, 'rig'), byte(LightRigAttribute.Direction, 'dir')],
  [child(0, 'rot', rotation)],
);

export class BackdropAnchor extends formatRecord({ x: long, y: long, z: long }) {}
export class BackdropNorm extends formatRecord({ dx: long, dy: long, dz: long }) {}
export class BackdropUp extends formatRecord({ dx: long, dy: long, dz: long }) {}

/** The plane behind a scene: a point on it, the direction that it faces, and its upward direction. */
export class Backdrop extends formatRecord({
  anchor: given(
    nested<BackdropAnchor>(() => BackdropAnchor),
    () => new BackdropAnchor(),
  ),
  norm: given(
    nested<BackdropNorm>(() => BackdropNorm),
    () => new BackdropNorm(),
  ),
  up: given(
    nested<BackdropUp>(() => BackdropUp),
    () => new BackdropUp(),
  ),
}) {}
/**
 * The object nests its numbers in three vectors, but the record holds all nine side by side. Each
 * row gives the vector, the field in it and the attribute number: a value under `B.NormDy` ends up
 * in `norm.dy`.
 */
const vectors = [
  ['anchor', 'x', B.AnchorX],
  ['anchor', 'y', B.AnchorY],
  ['anchor', 'z', B.AnchorZ],
  ['norm', 'dx', B.NormDx],
  ['norm', 'dy', B.NormDy],
  ['norm', 'dz', B.NormDz],
  ['up', 'dx', B.UpDx],
  ['up', 'dy', B.UpDy],
  ['up', 'dz', B.UpDz],
] as const;
const backdrop = new DrawingRecord<Backdrop>(
  () => new Backdrop(),
  vectors.map(([vector, name, index]) => ({
    index,
    read(stream, into) {
      // `Object.assign` throws if its target is null, so the vector has to exist before its first
      // number is read. Each attribute sets one field and leaves the other two of the vector
      // alone.
      Object.assign(into[vector], { [name]: stream.GetLong() });
    },
    write(writer, from) {
      // A missing number is written as 0, so a backdrop puts all nine attributes into the file.
      writer._WriteInt1(index, (Reflect.get(from[vector], name) as number | undefined) ?? 0);
    },
  })),
);

export class Scene3d extends formatRecord({
  camera: nested<Camera>(() => Camera),
  lightRig: nested<LightRig>(() => LightRig),
  backdrop: nested<Backdrop>(() => Backdrop),
}) {
  /**
   * Reading fills this instance in place. The cast is not checked at run time: the reader has to
   * be a `BinaryPPTYLoader`, because the table works on that.
   */
  override fromPPTY(reader: PptyReader): void {
    scene.readInto(reader as BinaryPPTYLoader, this);
  }
  override toPPTY(writer: PptyWriter): void {
    scene.write(writer as CBinaryFileWriter, this);
  }
}
/**
 * The table is declared after the class that uses it. That works because the methods look it up
 * when they are called, by which time the module has been evaluated; a use in a static initializer
 * of the class would throw.
 */
const scene = new DrawingRecord<Scene3d>(() => new Scene3d(), null, [
  child(Scene3dChild.Camera, 'camera', camera),
  child(Scene3dChild.LightRig, 'lightRig', lightRig),
  child(Scene3dChild.Backdrop, 'backdrop', backdrop),
]);

export class Bevel extends formatRecord({ w: long, h: long, prst: byteKind }) {}
/**
 * One table serves both the top and the bottom bevel; the child number in `solid` tells them
 * apart.
 */
const bevel = new DrawingRecord<Bevel>(
  () => new Bevel(),
  [int32(BevelAttribute.Width, 'w'), int32(BevelAttribute.Height, 'h'), byte(BevelAttribute.Preset, 'prst')],
);

export class Sp3d extends formatRecord({
  contourW: long,
  extrusionH: long,
  prstMaterial: long,
  z: long,
  bevelB: nested<Bevel>(() => Bevel),
  bevelT: nested<Bevel>(() => Bevel),
  contourClr: colorKind,
  extrusionClr: colorKind,
}) {
  override fromPPTY(reader: PptyReader): void {
    solid.readInto(reader as BinaryPPTYLoader, this);
  }
  /**
   * As in `Scene3d`, the table does the work, and the writer must really be a `CBinaryFileWriter`.
   */
  override toPPTY(writer: PptyWriter): void {
    solid.write(writer as CBinaryFileWriter, this);
  }
}
/**
 * The numbers come from two separate lists, one for attributes and one for child records. The
 * material takes a single byte here, unlike the other three attributes, so reading and writing
 * must keep to that width.
 */
const solid = new DrawingRecord<Sp3d>(
  () => new Sp3d(),
  [
    int32(Shape3dAttribute.Z, 'z'),
    int32(Shape3dAttribute.ExtrusionHeight, 'extrusionH'),
    int32(Shape3dAttribute.ContourWidth, 'contourW'),
    byte(Shape3dAttribute.Material, 'prstMaterial'),
  ],
  [
    child(Shape3dChild.BevelTop, 'bevelT', bevel),
    child(Shape3dChild.BevelBottom, 'bevelB', bevel),
    child(Shape3dChild.ExtrusionColor, 'extrusionClr', uniColor),
    child(Shape3dChild.ContourColor, 'contourClr', uniColor),
  ],
);
