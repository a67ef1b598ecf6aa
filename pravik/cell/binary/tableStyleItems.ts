/*
 * Turns the table styles of a workbook into nested framed items and back. When reading, each
 * element's format number is exchanged for the object at that place in aDxfs; when writing, the
 * workbook is asked for the place again. Styles read from a file are kept by name, while
 * tableStylesWith copies their bytes as they are and adds the later styles through
 * writeTableStyle.
 */
import {
  c_oSer_TableStyleElement as ElementItem,
  c_oSer_TableStyle as StyleItem,
  c_oSer_TableStyles as T,
  tableStyleElements,
} from '../../common/base/codes/binary/spreadsheetStyles.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { flag, type ItemInput, ItemList, type ItemOutput, text } from '../../word/binary/ItemList.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { CTableStyle, type TableStyleElementName } from '../tables/CTableStyle.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/**
 * Turned round, so that a type byte leads to a name. Its order is also that in which
 * writeTableStyle puts the elements.
 */
const elementNames = new Map(
  Object.entries(tableStyleElements).map(([name, type]) => [type as number, name as TableStyleElementName]),
);

const styleItems = new ItemList<CTableStyle>(
  items,
  [
    text(StyleItem.Name, 'name'),
    flag(StyleItem.Pivot, 'pivot'),
    flag(StyleItem.Table, 'table'),
    text(StyleItem.DisplayName, 'displayName'),
  ],
  { elsewhere: [StyleItem.Elements] },
);

/** Reads a style of tables. It names its formats by their places in the workbook's list. */
export function readTableStyle(input: ItemInput, length: number, aDxfs: readonly CellXfs[]): CTableStyle {
  const { stream } = input;
  const start = stream.cur;
  const style = styleItems.read(input, length, new CTableStyle());
  style.displayName ??= style.name;
  // The same bytes are gone through twice: first for the plain fields, then for the elements.
  // Without going back, the second pass would start behind the style.
  stream.Seek2(start);
  items.read(stream, length, (list, listSize) => {
    if (list !== StyleItem.Elements) return;
    items.read(stream, listSize, (_element, elementSize) => {
      let name: TableStyleElementName | undefined;
      let size: number | null = null;
      // No place has this number, so an element that names no format finds none in aDxfs and is
      // left out.
      let dxfId = -1;
      properties.read(stream, elementSize, (item) => {
        if (item === ElementItem.Type) name = elementNames.get(stream.GetUChar());
        else if (item === ElementItem.Size) size = stream.GetLong();
        else if (item === ElementItem.DxfId) dxfId = stream.GetLong();
      });
      const dxf = aDxfs[dxfId];
      // The parts may come in any order, so this waits until all are read. An unknown type or a
      // place beyond the list drops the element.
      if (name && dxf) style[name] = { size, dxf };
    });
  });
  return style;
}

export function writeTableStyle(out: ItemOutput, style: CTableStyle, workbook: Workbook): void {
  const { memory } = out;
  styleItems.write(out, style);
  const elements = items.open(memory, StyleItem.Elements);
  for (const [type, name] of elementNames) {
    const element = style[name];
    if (!element) continue;
    const mark = items.open(memory, StyleItem.Element);
    properties.byte(memory, ElementItem.Type, type);
    // A missing size stays missing, and is read as null again.
    if (element.size !== null) properties.long(memory, ElementItem.Size, element.size);
    properties.long(memory, ElementItem.DxfId, workbook.placeOfDxf(element.dxf));
    closeItem(memory, mark);
  }
  closeItem(memory, elements);
}

/** Reads the styles that the workbook has for its tables. They go back into the file as they came. */
export function readTableStyles(input: ItemInput, length: number, { TableStyles, aDxfs }: Workbook): void {
  const { stream } = input;
  items.read(stream, length, (item, size) => {
    if (item === T.DefaultTableStyle) TableStyles.DefaultTableStyle = stream.GetString2LE(size);
    else if (item === T.DefaultPivotStyle) TableStyles.DefaultPivotStyle = stream.GetString2LE(size);
    else if (item === T.TableStyles) {
      items.read(stream, size, (_style, styleSize) => {
        // aDxfs has to be filled before this, or the elements find no formats and are dropped.
        const style = readTableStyle(input, styleSize, aDxfs);
        if (style.name) TableStyles.CustomStyles.set(style.name, style);
      });
    }
  });
}

/** The same as a file has them: as they came, with those behind them that came later. */
export function tableStylesWith(known: Uint8Array, out: ItemOutput, workbook: Workbook): Uint8Array {
  const memory = new CMemory();
  let before = new Uint8Array();
  const stream = new FT_Stream2(known);
  items.read(stream, known.length, (item, size) => {
    const value = known.subarray(stream.cur, stream.cur + size);
    // The old list is held back, while other items are copied at once. Without an old list this
    // stays empty, and the new one has only the added styles.
    if (item === T.TableStyles) before = value.slice();
    else items.bytes(memory, item, value);
  });
  const list = items.open(memory, T.TableStyles);
  // The old styles go inside the newly opened list, so that one list holds them and the added
  // ones.
  memory.WriteBuffer(before);
  for (const style of workbook.TableStyles.added) {
    const mark = items.open(memory, T.TableStyle);
    writeTableStyle({ ...out, memory }, style, workbook);
    closeItem(memory, mark);
  }
  closeItem(memory, list);
  return memory.GetDataUint8();
}
