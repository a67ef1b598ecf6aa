import { beforeAll, beforeEach, expect, it } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { CDocumentBorder } from '../properties/CDocumentBorder.ts';
import type { CTable } from './CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const line = (Value: number): CDocumentBorder => Object.assign(new CDocumentBorder(), { Value });

/** The borders that cells set themselves, in the order top, right, bottom, left: a line, none, or nothing. */
const shown = (table: CTable): string[] =>
  table.Content.map(({ Content }) =>
    Content.map(({ Pr: { TableCellBorders: own } }) =>
      [own.Top, own.Right, own.Bottom, own.Left]
        .map((border) => (border ? (border.Value === border_Single ? '1' : '0') : '.'))
        .join(''),
    ).join(' '),
  );

it('sets borders around an area and within it, also for the cells on the other side', () => {
  const document = doc([100, 200], p('text'));
  document.AddTable(3, 3);
  const table = document.Content.find((one) => one.IsTable()) as CTable;
  const area = [table.Content[0]!.Content[0]!, table.Content[0]!.Content[1]!];
  table.setAreaBorders(area, { Right: line(border_Single), Bottom: line(border_None), InsideV: line(border_Single) });
  expect(shown(table)).toEqual(['.10. .101 ...1', '0... 0... ....', '.... .... ....']);
});

it('draws the line between merged parts for none of them', () => {
  const document = doc([100, 200], p('text'));
  document.AddTable(2, 3);
  const table = document.Content.find((one) => one.IsTable()) as CTable;
  table.Content[0]!.Content[0]!.SetVMerge(1);
  table.Content[1]!.Content[0]!.SetVMerge(2);
  table.setAreaBorders(table.Content[0]!.Content[0]!.cellsOfMerge(), {
    Bottom: line(border_Single),
    InsideH: line(border_None),
  });
  expect(shown(table)).toEqual(['.... ....', '..1. ....', '1... ....']);
});
