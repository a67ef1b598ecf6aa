/*
 * Passes drawing changes through their binary form and checks what they do to the objects that
 * receive them. Changes are built on small owners; `received` writes one and reads it into a new
 * change, which is then applied with Load or Redo. A change can be rebuilt this way once its
 * number is registered, as the calls at the top do. A fresh document with one history point
 * precedes every test, and the globals are cleared after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  historyitem_Sparkline_ColorSeries,
  historyitem_Sparkline_colorLast,
} from '../../../base/codes/historyItems.ts';
import { g_oTableId, setCollaborativeEditing, setHistory } from '../../../base/globals.ts';
import { CMemory } from '../../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../../base/memory/FT_Stream2.ts';
import { Kwe, KweCommonExcel } from '../../../base/namespaces.ts';
import { double, text } from '../../../base/records/kinds.ts';
import { wordRecord } from '../../../base/records/wordRecord.ts';
import type { CoEditing } from '../../../base/services.ts';
import type { CHistory } from '../../CHistory.ts';
import { Box, openDocument } from '../../testing/boxes.ts';
import { type CChangesBase, createChange, registerChange } from '../CChangesBase.ts';
import { CChangesDrawingsContent, CChangesDrawingsContentPresentation, drawingContent } from './contentChanges.ts';
import {
  CChangesDrawingsDouble,
  CChangesDrawingsObject,
  CChangesDrawingsObjectNoId,
  drawingProperty,
} from './propertyChanges.ts';
import { CChangesDrawingsExcelColor, CChangesSparklinesChangeData } from './sparklineChanges.ts';
import {
  addBinaryDataToHistory,
  BINARY_PART_HISTORY_LIMIT,
  CChangesDrawingsImageRasterImageIdPart,
  CChangesEndBinaryData,
  CChangesImageIdEnd,
  CChangesImageIdStart,
  CChangesPartBinaryData,
  CChangesStartBinaryData,
} from './valueInParts.ts';

/**
 * These numbers key one shared registry, so each needs to be distinct: registering a number again
 * would replace its setter.
 */
const types = { x: 0x7ffe_0001, owner: 0x7ffe_0002, pr: 0x7ffe_0003, list: 0x7ffe_0004, slideList: 0x7ffe_0005 };

class Pr extends wordRecord({ Name: text, Width: double }) {}
class Drawing extends Box {
  x: number | null = 1;
  owner: Box | null = null;
  pr: Pr | null = null;
}
drawingProperty(types.x, CChangesDrawingsDouble, (drawing: Drawing, x) => {
  drawing.x = x ?? null;
});
drawingProperty(types.owner, CChangesDrawingsObject, (drawing: Drawing, owner) => {
  drawing.owner = (owner as Box) ?? null;
});
// `Pr` has no id, so the last argument names its class: the reader must build a new record to
// fill.
drawingProperty(
  types.pr,
  CChangesDrawingsObjectNoId,
  (drawing: Drawing, pr) => {
    drawing.pr = (pr as Pr) ?? null;
  },
  () => Pr,
);
drawingContent(types.list, (drawing: Drawing) => drawing.content);
drawingContent(types.slideList, (drawing: Drawing) => drawing.content, CChangesDrawingsContentPresentation);

class StartData extends CChangesStartBinaryData {}
class PartOfData extends CChangesPartBinaryData {}
class EndData extends CChangesEndBinaryData {}
registerChange(0x7ffe_0010, StartData);
registerChange(0x7ffe_0011, PartOfData);
registerChange(0x7ffe_0012, EndData);

let history: CHistory;
beforeEach(() => {
  ({ history } = openDocument());
  history.Create_NewPoint(0);
});
// A history or co-editing service left in the globals would reach the next test.
afterEach(() => {
  setHistory(null);
  setCollaborativeEditing(null);
});

/**
 * Owner and type are handed over directly, so the bytes hold just what WriteToBinary wrote;
 * ReadChange takes both from the stream first. The type must be registered, since the result of
 * createChange is used unchecked.
 */
function received(change: CChangesBase): CChangesBase {
  const memory = new CMemory();
  change.WriteToBinary(memory);
  const copy = createChange(change.Type, change.Class)!;
  copy.ReadFromBinary(new FT_Stream2(memory.GetData()));
  return copy;
}

test('one class serves every property of its kind, and arrives as it was sent', () => {
  const drawing = new Drawing();
  const pr = Object.assign(new Pr(), { Name: 'a', Width: 2.5 });
  const changes = [
    new CChangesDrawingsDouble(drawing, types.x, 1, 7.25),
    new CChangesDrawingsObject(drawing, types.owner, null, drawing),
    new CChangesDrawingsObjectNoId(drawing, types.pr, null, pr),
  ];
  for (const change of changes) received(change).Load();
  expect(drawing).toMatchObject({ x: 7.25, pr: { Name: 'a', Width: 2.5 } });
  // The owner travels by id and is looked up again, so it is the very same object, while `pr` is
  // rebuilt from its bytes.
  expect(drawing.owner).toBe(drawing);
  // The reverse swaps old and new, so its Redo brings back x 1 and the two nulls.
  for (const change of changes) received(change.CreateReverseChange()).Redo();
  expect(drawing).toMatchObject({ x: 1, owner: null, pr: null });
});

test('items that arrive go to their lists, behind the end to the end', () => {
  const drawing = new Drawing();
  const [a, b, c, d] = [new Box(), new Box(), new Box(), new Box()];
  // Position 5 lies behind the end of the empty list, so the three items are appended in order.
  received(new CChangesDrawingsContent(drawing, types.list, 5, [a, b, c])).Load();
  expect(drawing.content).toEqual([a, b, c]);
  received(new CChangesDrawingsContent(drawing, types.list, 1, [b, c], false)).Load();
  expect(drawing.content).toEqual([a]);

  const marks = { Update_OnAdd: vi.fn(), Update_OnRemove: vi.fn(), Add: vi.fn() };
  const slide = Object.assign(new Drawing(), { CollaborativeMarks: marks });
  // `a` stands at 0 and at 2, so a search from the front and one from the end give different
  // results.
  slide.content = [a, b, a, c];
  const change = new CChangesDrawingsContentPresentation(slide, types.slideList, 1, [d]);
  change.Color = true;
  const color = { r: 1, g: 2, b: 3 };
  received(change).Load(color);
  expect(marks.Add).toHaveBeenCalledWith(1, 2, color);
  // An item that has moved since is found from the end; the plain change takes what stands there.
  received(new CChangesDrawingsContentPresentation(slide, types.slideList, 1, [a], false)).Load();
  // With d added at 1 the list was a, d, b, a, c. The removal names position 1, where d stands,
  // but takes the last a, at 3.
  expect(slide.content).toEqual([a, d, b, c]);
  expect(marks.Update_OnRemove).toHaveBeenCalledWith(3, 1);
});

test('large data travels in parts and comes back whole', () => {
  const limit = BINARY_PART_HISTORY_LIMIT;
  const owner = Object.assign(new Box(), {
    data: new Uint8Array() as Uint8Array,
    setBinaryDataToClass(data: Uint8Array) {
      owner.data = data;
    },
  });
  // Bytes wrap at 256, so `i * step` alone would repeat identically in every full part, and parts
  // joined in the wrong order would go unnoticed. The shifted term grows by 16 from one part to
  // the next and tells them apart.
  const pattern = (length: number, step: number): Uint8Array =>
    Uint8Array.from({ length }, (_, i) => i * step + (i >> 16));
  const values = [new Uint8Array(), pattern(limit, 3), pattern(2 * limit + 1, 7), pattern(10, 1)];
  const parts = values.slice(1).map((value, i) => {
    history.Create_NewPoint(0);
    addBinaryDataToHistory(owner, values[i]!, value, StartData, PartOfData, EndData);
    // Recording does not set the value, so the owner gets it here.
    owner.data = value;
    // The start and the end are not parts, hence the 2.
    return history.Points.at(-1)!.Items.length - 2;
  });
  // The longer value decides: from 0 to limit bytes is 1 part, from limit to 2 * limit + 1 is 3,
  // and from there down to 10 is still 3, the last two with empty new data.
  expect(parts).toEqual([1, 3, 3]);
  const isEqual = (index: number): boolean => Buffer.compare(owner.data, values[index]!) === 0;
  for (const index of [2, 1, 0]) {
    history.Undo();
    expect(isEqual(index)).toBe(true);
  }
  for (const index of [1, 2, 3]) {
    history.Redo();
    expect(isEqual(index)).toBe(true);
  }
  // The reverse of a change, as co-authors get it when it is undone after they had it.
  const reverse = history.Points.at(-1)!.Items.map(({ Data }) => Data!.CreateReverseChange()!);
  // The order must be turned round as well: the reversed end opens the list, the parts arrive last
  // first, and the reversed start puts them in order and joins them. The 10 bytes become the 2 *
  // limit + 1 bytes before them.
  for (const change of reverse.reverse()) received(change).Load();
  expect(isEqual(2)).toBe(true);
});

test('the parts of a picture id are joined in its fill, which is then loaded', () => {
  const Add_NewImage = vi.fn();
  setCollaborativeEditing({
    Add_NewImage,
    // Just the whole old id is known here, so 'newer' is kept as it is and 'old!' becomes
    // 'local.png'.
    getImageFromChanges: (id: string) => (id === 'old!' ? 'local.png' : null),
  } as unknown as CoEditing);
  const fill = { RasterImageId: undefined as string | undefined, createDuplicate: () => ({ ...fill }) };
  const picture = Object.assign(new Box(), { blipFill: fill });
  // A part takes its new text before its old one: forward the pieces give 'new' + 'er', backward
  // 'old' + '!'.
  const changes = [
    new CChangesImageIdStart(picture),
    new CChangesDrawingsImageRasterImageIdPart(picture, 'new', 'old'),
    new CChangesDrawingsImageRasterImageIdPart(picture, 'er', '!'),
    new CChangesImageIdEnd(picture),
  ];
  for (const change of changes) received(change).Redo();
  expect(picture.blipFill.RasterImageId).toBe('newer');
  // On the way back '!' is collected before 'old', and the start reverses the list before joining
  // it.
  for (const change of [...changes].reverse()) change.Undo();
  expect(picture.blipFill.RasterImageId).toBe('local.png');
  expect(fill.RasterImageId).toBeUndefined();
  expect(Add_NewImage.mock.calls).toEqual([['newer'], ['local.png']]);
});

test('sparklines and their colours arrive on the local grid', () => {
  class Range {
    constructor(
      public c1: number,
      public r1: number,
      public c2: number,
      public r2: number,
    ) {}
    getName = (): string => `${this.c1}:${this.r1}-${this.c2}:${this.r2}`;
  }
  class Sparkline {
    sqRef = new Range(0, 0, 0, 0);
    f: string | null = null;
    _f: Range | null = null;
    /**
     * Every text that is not empty gives the same range, so the expected formula depends on these
     * four numbers and the moves alone.
     */
    setF(formula: string): void {
      this.f = formula;
      this._f = formula ? new Range(1, 2, 3, 4) : null;
    }
    clone = (): Sparkline => this;
  }
  class RgbColor {
    rgb = 5;
    getType = (): number => 1;
    Write_ToBinary2 = (writer: CMemory): void => writer.WriteLong(this.rgb);
    Read_FromBinary2(reader: FT_Stream2): void {
      this.rgb = reader.GetLong();
    }
  }
  Object.assign(Kwe, { Range });
  Object.assign(KweCommonExcel, {
    sparkline: Sparkline,
    RgbColor,
    UndoRedoDataTypes: { RgbColor: 1, ThemeColor: 2 },
    executeInR1C1Mode: (_: boolean, work: () => string) => work(),
  });
  const collaborativeEditing = {
    // Rows move by 10 and columns by 100, so mixing up the two would show in the result.
    getLockOtherRow2: (_: string, row: number) => row + 10,
    getLockOtherColumn2: (_: string, column: number) => column + 100,
  };
  const group = {
    sparklines: [] as Sparkline[],
    colorSeries: null,
    colorLast: new RgbColor(),
    worksheet: { Id: '1', workbook: { bCollaborativeChanges: true, oApi: { collaborativeEditing } } },
    setSparklines: (sparklines: Sparkline[]) => {
      group.sparklines = sparklines;
    },
    cleanCache: vi.fn(),
  };
  g_oTableId.Add(group, 'group');
  const sparkline = Object.assign(new Sparkline(), { sqRef: new Range(2, 3, 2, 3) });
  sparkline.setF('Sheet!A1');
  received(new CChangesSparklinesChangeData(group, null, [sparkline]) as unknown as CChangesBase).Redo();
  // The cell goes from column 2, row 3 to 102 and 13. The data range 1:2-3:4 moves likewise, and
  // its text is rebuilt from the moved range.
  expect(group.sparklines).toMatchObject([{ sqRef: { c1: 102, r1: 13 }, f: '101:12-103:14' }]);

  const color = Object.assign(new RgbColor(), { rgb: 77 });
  received(new CChangesDrawingsExcelColor(group, historyitem_Sparkline_ColorSeries, null, color)).Redo();
  // 99 is neither of the two known types, so the reader answers null and colorLast loses the
  // colour it had.
  color.getType = () => 99;
  received(new CChangesDrawingsExcelColor(group, historyitem_Sparkline_colorLast, null, color)).Redo();
  expect(group).toMatchObject({ colorSeries: { rgb: 77 }, colorLast: null });
  expect(group.cleanCache).toHaveBeenCalledTimes(2);
});
