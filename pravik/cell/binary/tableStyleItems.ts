import {
  c_oSer_TableStyleElement as ElementItem,
  c_oSer_TableStyle as StyleItem,
  c_oSer_TableStyles as T,
  tableStyleElements,
} from '../../common/base/codes/binary/spreadsheetStyles.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import { flag, type ItemInput, ItemList, text } from '../../word/binary/ItemList.ts';
import { CTableStyle, type TableStyleElementName } from '../tables/CTableStyle.ts';
import type { Workbook } from '../workbook/Workbook.ts';

const elementNames = new Map(
  Object.entries(tableStyleElements).map(([name, type]) => [type as number, name as TableStyleElementName]),
);

const styleItems = new ItemList<CTableStyle>(items, [
  text(StyleItem.Name, 'name'),
  flag(StyleItem.Pivot, 'pivot'),
  flag(StyleItem.Table, 'table'),
  text(StyleItem.DisplayName, 'displayName'),
]);

/** Reads the styles that the workbook has for its tables. They go back into the file as they came. */
export function readTableStyles(input: ItemInput, length: number, { TableStyles, aDxfs }: Workbook): void {
  const { stream } = input;
  items.read(stream, length, (item, size) => {
    if (item === T.DefaultTableStyle) TableStyles.DefaultTableStyle = stream.GetString2LE(size);
    else if (item === T.DefaultPivotStyle) TableStyles.DefaultPivotStyle = stream.GetString2LE(size);
    else if (item === T.TableStyles) {
      items.read(stream, size, (_style, styleSize) => {
        const start = stream.cur;
        const style = styleItems.read(input, styleSize, new CTableStyle());
        if (!style.name) return;
        style.displayName ??= style.name;
        stream.Seek2(start);
        items.read(stream, styleSize, (list, listSize) => {
          if (list === StyleItem.Elements)
            items.read(stream, listSize, (_element, elementSize) => readElement(elementSize, style));
        });
        TableStyles.CustomStyles.set(style.name, style);
      });
    }
  });

  function readElement(elementLength: number, style: CTableStyle): void {
    let name: TableStyleElementName | undefined;
    let size: number | null = null;
    let dxfId = -1;
    properties.read(stream, elementLength, (item) => {
      if (item === ElementItem.Type) name = elementNames.get(stream.GetUChar());
      else if (item === ElementItem.Size) size = stream.GetLong();
      else if (item === ElementItem.DxfId) dxfId = stream.GetLong();
    });
    const dxf = aDxfs[dxfId];
    if (name && dxf) style[name] = { size, dxf };
  }
}
