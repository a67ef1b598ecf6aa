import { Range } from '#pravik/cell/base/Range.ts';
import { readConditionalFormats } from '#pravik/cell/binary/ruleItems.ts';
import { rangesOf } from '#pravik/cell/charts/chartCells.ts';
import { addComment, commentsOf } from '#pravik/cell/comments/CellComment.ts';
import { addRule } from '#pravik/cell/rules/editRules.ts';
import { ruleOfRequest } from '#pravik/cell/rules/ruleRequest.ts';
import { Hyperlink } from '#pravik/cell/sheet/links/Hyperlink.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { CDataValidation, setValidation, validationsOf } from '#pravik/cell/validation/DataValidation.ts';
import { c_oKweChartTypeSettings as Kind } from '#pravik/common/base/codes/chartTypes.ts';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import { newChart } from '#pravik/common/charts/presets/newChart.ts';
import { addDrawing } from '../coediting/sheetEdits.ts';

// What people say of a cell belongs to it, wherever it goes. Each mark has a text of its own by which it is found again.

interface Mark {
  readonly text: string;
  /** Null where the cell is gone that a chart shows, or where others have parted the cells. */
  readonly range: Range | null;
  /** Where the cell is, if that is another sheet. */
  readonly ws?: Worksheet;
}
interface MarkKind {
  /** It is no work of its own: who removes the cell may take it along. */
  readonly isLook?: true;
  add(ws: Worksheet, row: number, col: number, text: string): unknown;
  find(ws: Worksheet): readonly Mark[];
}
const onlyOf = ([range, ...others]: readonly Range[]): Range | null => (range && !others.length ? range : null);
const cellAt = (row: number, col: number): Range => new Range(col, row, col, row);

export const markKinds: Readonly<Record<string, MarkKind>> = {
  comment: {
    add: (ws, row, col, text) => addComment(ws, row, col, 'Ann', text),
    find: (ws) =>
      commentsOf(ws).flatMap(({ row, col, thread }) =>
        thread ? [thread, ...thread.replies].map(({ text }) => ({ text: text ?? '', range: cellAt(row, col) })) : [],
      ),
  },
  validation: {
    isLook: true,
    add: (ws, row, col, prompt) =>
      setValidation(ws, [cellAt(row, col)], Object.assign(new CDataValidation(), { prompt, showInputMessage: true })),
    find: (ws) => validationsOf(ws).flatMap(({ prompt, ranges }) => ({ text: prompt ?? '', range: onlyOf(ranges) })),
  },
  rule: {
    isLook: true,
    add: (ws, row, col, text) =>
      addRule(
        ws,
        [cellAt(row, col)],
        ruleOfRequest(ws.workbook, { kind: 'formula', formula: `="${text}"=""`, fill: null, font: null }, 'A1'),
      ),
    find: (ws) =>
      readConditionalFormats(ws).flatMap(({ formulas, ranges }) => {
        const text = /^"(\w+)"=""$/.exec(formulas[0] ?? '')?.[1];
        return text ? { text, range: onlyOf(ranges) } : [];
      }),
  },
  link: {
    add: (ws, row, col, Tooltip) =>
      ws.getCell3(row, col).setHyperlink(Object.assign(new Hyperlink(), { Location: 'First!A1', Tooltip }), true),
    find: (ws) => ws.hyperlinkManager.getAll().map(({ bbox, data }) => ({ text: data.Tooltip ?? '', range: bbox })),
  },
  chart: {
    add: (ws, row, col, text) => {
      const Val = { Formula: `'${ws.getName()}'!${cellAt(row, col).getAbsName()}`, NumCache: [] };
      const chart = newChart(Kind.barNormal, { x: 90, y: 90, width: 80, height: 50 }, [{ Val }]);
      if (!chart) return;
      chart.getCNvProps()!.setDescr(text);
      addDrawing(ws, chart);
    },
    find: (ws) =>
      ws.Drawings.flatMap(({ graphicObject: object }) => {
        // It may come from another person's engine.
        if (!object || !('getAllSeries' in object)) return [];
        const [cells] = rangesOf((object as CChartSpace).getAllSeries()[0]?.getNumbers()?.getFormula() ?? '', ws);
        return { text: object.getDescription(), ...(cells ?? { range: null }) };
      }),
  },
};
