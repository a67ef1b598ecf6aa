import { GraphicFrameChild, GraphicObjectType } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oSer_DrawingType as Drawing } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSer_Timeline as Timeline } from '../../common/base/codes/binary/spreadsheetPivots.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import type { KeptItem, KeptItems } from '../../common/base/records/keptItems.ts';
import { drawingsWith, firstText, listOf, type Parts } from './drawnFrames.ts';
import { changeText } from './itemBytes.ts';

// Slicers and timelines have names in the whole workbook, by which the frames on a sheet find them. Those of a copied sheet get
// names of their own.

const frames = drawingsWith({
  [GraphicObjectType.GraphicFrame]: listOf({
    [GraphicFrameChild.Slicer]: firstText,
    [GraphicFrameChild.SlicerExtension]: firstText,
    [GraphicFrameChild.TimeSlicer]: firstText,
  }),
});
const places: Parts = {
  [T.Slicers]: listOf({ [T.Slicer]: listOf({ 0: listOf({ 0: firstText }) }) }),
  [T.TimelinesList]: listOf({
    [T.Timelines]: listOf({ [Timeline.Name]: (value, rename) => changeText(rename)(value) ?? value }),
  }),
  [T.Drawings]: listOf({ [T.Drawing]: listOf({ [Drawing.pptxDrawing]: frames }) }),
};

const known = new WeakMap<Uint8Array, readonly string[]>();
/** The slicers and timelines that a record of a sheet names: a list of them, or a drawing that shows one. */
export function slicersNamedBy({ item, bytes }: KeptItem): readonly string[] {
  const before = known.get(bytes);
  if (before) return before;
  const names: string[] = [];
  places[item]?.(bytes, (name) => {
    names.push(name);
    return name;
  });
  known.set(bytes, names);
  return names;
}
/** Lets such a record name others. */
export const renamedIn = ({ item, bytes }: KeptItem, rename: (name: string) => string): KeptItem => ({
  item,
  bytes: places[item]?.(bytes, rename) ?? bytes,
});
/** A name like another one that none of the workbook has; it joins these. They are in small letters. */
export function freeSlicerName(name: string, taken: Set<string>): string {
  let number = 1;
  while (taken.has(`${name} ${number}`.toLowerCase())) number++;
  taken.add(`${name} ${number}`.toLowerCase());
  return `${name} ${number}`;
}
const namesIn = (kept: KeptItems): string[] =>
  kept.flatMap((one) => (one.item === T.Drawings ? [] : slicersNamedBy(one)));

/** Gives the slicers and timelines of a copied sheet names that none of the workbook has. */
export function renameSlicers(kept: KeptItems, workbook: readonly KeptItems[]): KeptItems {
  const names = new Map(namesIn(kept).map((name) => [name, name]));
  if (names.size === 0) return kept;
  const taken = new Set(workbook.flatMap(namesIn).map((name) => name.toLowerCase()));
  for (const name of names.keys()) names.set(name, freeSlicerName(name, taken));
  return kept.map((one) => renamedIn(one, (name) => names.get(name) ?? name));
}
