import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { BinaryFileReader } from '../../binary/BinaryFileReader.ts';
import { keepingOpenWorkbook } from '../../clipboard/CopiedBlock.ts';
import type { Workbook } from '../../workbook/Workbook.ts';

/** The workbook that a link leads to, beside the open one. Null for what is none. */
export const readSource = (owner: Workbook, binary: Uint8Array): Workbook | null =>
  keepingOpenWorkbook(() =>
    ExecuteNoHistory(
      () => {
        const source = owner.createOther();
        source.isPassing = true;
        // The values are those that were calculated last.
        source.dependencyFormulas.lockRecal();
        return new BinaryFileReader().Read(binary, source) && source.getWorksheetCount() > 0 ? source : null;
      },
      null,
      [],
    ),
  );
