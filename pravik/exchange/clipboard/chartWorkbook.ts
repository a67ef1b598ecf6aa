import { historyitem_type_ChartSpace } from '../../common/base/codes/objectTypes.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { PayloadSection, RecordReader } from './slides/slidePayload.ts';

// A chart of a sheet shows the cells of its workbook. In a text or on a slide it brings that along.

/** All charts among drawings, with those in groups. */
export function* chartsAmong(drawings: readonly CGraphicObjectBase[]): Generator<CChartSpace> {
  for (const drawing of drawings) {
    if (drawing.getObjectType() === historyitem_type_ChartSpace) yield drawing as CChartSpace;
    const { spTree } = drawing as { spTree?: readonly CGraphicObjectBase[] };
    if (spTree) yield* chartsAmong(spTree);
  }
}

export const workbookName = 'Workbook';

/** The workbook as its editor writes it. */
export const workbookSection = (workbook: Uint8Array): PayloadSection => ({
  name: workbookName,
  records: [(writer) => writer.WriteRecord1(0, workbook, (bytes) => writer.WriteBuffer(bytes))],
});

export const workbookReader =
  (take: (workbook: Uint8Array) => void): RecordReader =>
  ({ stream }) => {
    stream.Skip2(1);
    const end = Math.min(stream.GetULong() + stream.cur, stream.size);
    take(stream.data.slice(stream.cur, end));
    stream.Seek2(end);
  };
