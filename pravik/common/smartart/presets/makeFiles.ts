/*
 * Lays out each diagram listed in smartArtTypes once with the given theme and packs the results:
 * one block of bytes with the finished shapes, and a map from name to the other data. For each
 * name, recordOf creates the diagram, writes its parts before layout, lays it out, reduces its
 * shapes and joins the two results. makePresetFiles takes the first record as the shapes and the
 * rest as data, so recordOf has to keep the shapes in front.
 */
import { SmartArtChild } from '../../base/codes/binary/diagramBinary.ts';
import { g_clr_tx1 } from '../../base/codes/schemeColors.ts';
import { type SmartArtName, smartArtTypes } from '../../base/codes/smartArtTypes.ts';
import { joinBytes } from '../../base/joinBytes.ts';
import { CreateSchemeUnicolorWithMods } from '../../format/colors/CUniColor.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { recordsOf, writeParts } from '../parts.ts';
import type { SmartArt } from '../SmartArt.ts';
import { createDiagram } from './createDiagram.ts';

// The files from which editors read the diagrams that people choose from.

interface PresetFiles {
  /**
   * Two sections: the shapes, then a table with five bytes for each diagram, its type and the
   * offset of its shapes within the first section.
   */
  readonly drawings: Uint8Array;
  readonly data: ReadonlyMap<string, Uint8Array>;
}

function long(value: number): Uint8Array {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, value, true);
  return bytes;
}
/**
 * A zero byte, the length in four bytes with the lowest first, then the content: a length of 258
 * is written as 2, 1, 0, 0.
 */
const section = (bytes: Uint8Array): Uint8Array[] => [new Uint8Array(1), long(bytes.length), bytes];

/** In a picture, a shape says itself how it is filled. Its text isn't there: something dark stands for what has no shape. */
function plain(shape: CShape): void {
  const { spPr, style } = shape;
  const isFilled = (style?.fillRef?.idx ?? 0) > 0;
  const hasLine = (style?.lnRef?.idx ?? 0) > 0;
  const hasText = (shape.txBody?.content.Content.length ?? 0) > 0 && !isFilled && !hasLine;
  if (!spPr!.Fill) {
    // A shape with text whose style gives neither fill nor line takes the text colour, and a
    // filled one the colour of its style. Otherwise color is false or empty, and the shape is told
    // outright to have no fill.
    const color = hasText ? CreateSchemeUnicolorWithMods(g_clr_tx1, null) : isFilled && style!.fillRef!.Color;
    spPr!.setFill(color ? CreateUniFillByUniColor(color) : CreateNoFillUniFill());
  }
  if (!spPr!.ln && hasLine) {
    const line = new CLn();
    line.setFill(CreateUniFillByUniColor(style!.lnRef!.Color!));
    spPr!.setLn(line);
  }
  shape.setStyle(null);
  shape.setTxBody(null);
  shape.setTxXfrm(null);
  shape.setModelId(null);
}

function recordOf(name: string, theme: CTheme): Uint8Array {
  const { extX, extY } = standardFrame();
  const diagram: SmartArt = createDiagram(name, { x: 0, y: 0, width: extX!, height: extY! })!;
  diagram.setParent({ getParentObjects: () => ({ theme, slide: null, layout: null, master: null }) } as never);
  // What was never laid out has no shapes in its data: each document makes them with its own fonts.
  const unused = diagram.getParts();
  const data = writeParts(undefined, unused, []);
  diagram.recalculate();
  for (const shape of diagram.spTree as CShape[]) plain(shape);
  const shapes = writeParts(undefined, {}, diagram.spTree);
  return joinBytes([
    shapes,
    ...[...recordsOf(data)].flatMap(({ type, bytes }) => (type === SmartArtChild.Drawing ? [] : bytes)),
  ]);
}
function standardFrame(): CXfrm {
  const xfrm = new CXfrm();
  xfrm.fillStandardSmartArtXfrm();
  return xfrm;
}

/** Lays all of them out once. */
export function makePresetFiles(theme: CTheme): PresetFiles {
  const drawings: Uint8Array[] = [];
  const table: Uint8Array[] = [];
  const data = new Map<string, Uint8Array>();
  let at = 0;
  for (const [name, type] of Object.entries(smartArtTypes) as [SmartArtName, number][]) {
    const [shapes, ...parts] = [...recordsOf(ExecuteNoHistory(() => recordOf(name, theme), null, []))].map(
      ({ bytes }) => bytes,
    );
    // The offset is noted before at moves on: shapes of 300 and 200 bytes are entered at 0 and
    // 300. The type has to fit into one byte, as the array keeps just its low eight bits.
    table.push(new Uint8Array([type]), long(at));
    drawings.push(shapes!);
    at += shapes!.length;
    data.set(name, joinBytes(parts));
  }
  return { drawings: joinBytes([...section(joinBytes(drawings)), ...section(joinBytes(table))]), data };
}
