import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { BinaryFileReader } from '../../binary/BinaryFileReader.ts';
import { keepingOpenWorkbook } from '../../clipboard/CopiedBlock.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { Workbook } from '../../workbook/Workbook.ts';

function lacksResults(ws: Worksheet): boolean {
  let isLacking = false;
  ws.forEachFormula((_formula, cell) => {
    isLacking ||= cell.isNullText();
  });
  return isLacking;
}

/** The workbook that a link leads to, beside the open one. Null for what is none. */
export const readSource = (owner: Workbook, binary: Uint8Array): Workbook | null =>
  keepingOpenWorkbook(() =>
    ExecuteNoHistory(
      () => {
        const source = owner.createOther();
        source.isPassing = true;
        // The values are those that were calculated last. Some programs store none.
        source.dependencyFormulas.lockRecal();
        if (!new BinaryFileReader().Read(binary, source) || source.getWorksheetCount() === 0) return null;
        if (source.aWorksheets.some(lacksResults)) source.dependencyFormulas.unlockRecal();
        return source;
      },
      null,
      [],
    ),
  );
