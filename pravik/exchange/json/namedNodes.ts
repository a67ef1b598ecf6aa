/*
 * Builds two objects of functions from one table of codecs: writers named `Ser` plus the key, and
 * readers named by the key plus `FromJSON`. The keys give both the names made at run time and,
 * through mapped types, the names the compiler knows, so one new entry in the table extends both
 * sides. The functions hold no state of their own. The writer or reader arrives as `this` and goes
 * on to the codec, which does the conversion.
 */
import type { Codec } from './base/node.ts';
import { axisNode } from './charts/axes.ts';
import { categories, numbers, values } from './charts/data.ts';
import {
  dataLabel,
  dataLabels,
  dataTable,
  layout,
  legend,
  marker,
  pictureOptions,
  title,
  trendline,
  upDownBars,
  view3D,
  wall,
} from './charts/parts.ts';
import { chartColors, chartStyle, printSettings, protection } from './charts/styles.ts';
import { bulletNode } from './drawings/bullets.ts';
import { colorNode } from './drawings/colors.ts';
import { blipFill, effectLst, effectNode, fillNode, gradient, patternFill, rectangle } from './drawings/fills.ts';
import { geometryNode } from './drawings/geometry.ts';
import {
  bodyProperties,
  lineNode,
  shapeProperties,
  shapeStyle,
  styleRef,
  textFit,
  transform,
} from './drawings/shapeProperties.ts';
import {
  backdrop,
  backdropAnchor,
  backdropNorm,
  backdropUp,
  bevel,
  camera,
  lightRig,
  rotation,
  scene,
  solid,
} from './drawings/space.ts';
import { colorScheme, definition, extraScheme, formatScheme } from './drawings/themes.ts';
import type { ReaderFromJSON } from './ReaderFromJSON.ts';
import { background, connection, dataModel, point, presentation } from './smartart/data.ts';
import { colorLabel, colorsDefinition, styleDefinition, styleLabel } from './smartart/definitions.ts';
import { algorithm, constraint, constraints, layoutShape, rule, rules, variables } from './smartart/layoutParts.ts';
import {
  branch,
  choose,
  forEach,
  layoutDefinition,
  layoutItem,
  layoutNode,
  otherwise,
  presentationOf,
} from './smartart/layouts.ts';
import { borderNode, shadingNode } from './text/looks.ts';
import { drawingTabs, spacingNode } from './text/paragraphProperties.ts';
import { rowProperties } from './text/tableProperties.ts';
import type { WriterToJSON } from './WriterToJSON.ts';

/** Nodes that stand for themselves, under the names by which others ask for them. */
const named = {
  Fill: fillNode,
  GradFill: gradient,
  PattFill: patternFill,
  BlipFill: blipFill,
  SrcRect: rectangle,
  Color: colorNode,
  Effect: effectNode,
  EffectLst: effectLst,
  Geometry: geometryNode,
  SpPr: shapeProperties,
  Xfrm: transform,
  Ln: lineNode,
  SpStyle: shapeStyle,
  BodyPr: bodyProperties,
  TextFit: textFit,
  Bullet: bulletNode,
  ClrScheme: colorScheme,
  FmtScheme: formatScheme,
  ExtraClrScheme: extraScheme,
  DefSpDefinition: definition,
  Shd: shadingNode,
  DocBorder: borderNode,
  StyleRef: styleRef,
  ParaSpacing: spacingNode,
  TabsDrawing: drawingTabs,
  TableRowPr: rowProperties,
  Axis: axisNode,
  Cat: categories,
  YVAL: values,
  NumLit: numbers,
  Title: title,
  Layout: layout,
  Legend: legend,
  Dlbl: dataLabel,
  DLbls: dataLabels,
  Marker: marker,
  Trendline: trendline,
  UpDownBars: upDownBars,
  PicOptions: pictureOptions,
  DataTable: dataTable,
  View3D: view3D,
  Wall: wall,
  ChartColors: chartColors,
  ChartStyle: chartStyle,
  PrintSettings: printSettings,
  Protection: protection,
  Sp3D: solid,
  Bevel: bevel,
  ContourClr: colorNode,
  ExtrusionClr: colorNode,
  Scene3d: scene,
  Camera: camera,
  CameraRot: rotation,
  LightRig: lightRig,
  Backdrop: backdrop,
  BackdropAnchor: backdropAnchor,
  BackdropNorm: backdropNorm,
  BackdropUp: backdropUp,
  DataModel: dataModel,
  Pt: point,
  PtPrSet: presentation,
  Cxn: connection,
  BgFormat: background,
  LayoutDef: layoutDefinition,
  LayoutNode: layoutNode,
  NodeItem: layoutItem,
  ForEach: forEach,
  Choose: choose,
  If: branch,
  Else: otherwise,
  PresOf: presentationOf,
  Alg: algorithm,
  SShape: layoutShape,
  VarLst: variables,
  ConstrLst: constraints,
  Constr: constraint,
  RuleLst: rules,
  Rule: rule,
  ColorsDef: colorsDefinition,
  ColorDefStyleLbl: colorLabel,
  StyleDef: styleDefinition,
  DefStyleLbl: styleLabel,
} as const;
/**
 * Keeps the exact codec type of each key, from which the mapped types below draw a separate value
 * type for each name.
 */
type Named = typeof named;
/**
 * Takes the value type out of a codec; a type that is no codec gives `never`, so its functions
 * could not be called with a real value.
 */
type ValueOf<C> = C extends Codec<infer T> ? T : never;

/**
 * The key `Fill` becomes `SerFill`, which takes what `fillNode` writes, or null, or nothing. The
 * result stays `unknown`, since the form of the JSON is the codec's own affair.
 */
export type NamedWriting = { [Name in keyof Named as `Ser${Name}`]: (value?: ValueOf<Named[Name]> | null) => unknown };
/**
 * The key `Fill` becomes `FillFromJSON`. Callers must expect undefined, for JSON that the codec
 * cannot turn into a value.
 */
export type NamedReading = {
  [Name in keyof Named as `${Name}FromJSON`]: (json: unknown) => ValueOf<Named[Name]> | undefined;
};

/**
 * The cast drops the link between a name and its value type, so that one loop can wrap every
 * codec. The casts to `NamedWriting` and `NamedReading` bring the link back unchecked: the name
 * templates in the loops and in those types must be changed together.
 */
const entries = Object.entries(named) as [string, Codec<unknown>][];

/** Each also works without a writer. */
export const namedWriting = Object.fromEntries(
  entries.map(([name, codec]) => [
    `Ser${name}`,
    function write(this: WriterToJSON | undefined, value?: unknown): unknown {
      // Only null and undefined stop here; 0, false and an empty string still reach the codec. In
      // a call detached from any object `this` is undefined, and the codec gets null as its
      // writer.
      return value === undefined || value === null ? undefined : codec.write(value, this ?? null);
    },
  ]),
) as NamedWriting;
export const namedReading = Object.fromEntries(
  entries.map(([name, codec]) => [
    `${name}FromJSON`,
    function read(this: ReaderFromJSON, json: unknown): unknown {
      // The JSON goes on unchecked, even when it is undefined, so refusing unfit input is left to
      // each codec.
      return codec.read(json, this);
    },
  ]),
) as NamedReading;
