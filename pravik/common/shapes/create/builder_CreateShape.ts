import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CShape } from '../objects/CShape.ts';
import { createShape } from './createShape.ts';

/** A shape of a preset as scripts make it: with the size, the fill and the line that they say. */
export function builder_CreateShape(
  preset: string,
  width: number,
  height: number,
  fill: CUniFill,
  line: CLn,
  parent: object | null,
  _theme: object | null,
  _drawingDocument: object | null,
  isWord: boolean,
  worksheet?: CShape['worksheet'],
): CShape {
  const shape = createShape(preset, { x: 0, y: 0, width, height }, isWord);
  if (parent) shape.setParent(parent);
  if (worksheet) shape.setWorksheet(worksheet);
  shape.spPr!.setFill(fill);
  shape.spPr!.setLn(line);
  return shape;
}
