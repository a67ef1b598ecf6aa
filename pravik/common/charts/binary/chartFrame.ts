/*
 * Carries a chart through the drawing format as a graphic frame. The frame can hold either of two
 * item lists, which fill the same kind of chart space, and on writing the space itself decides
 * between them. Loading the module registers one record under both child numbers, so the import
 * matters although nothing is exported.
 */
import { GraphicFrameChild } from '../../base/codes/binary/presentationBinary.ts';
import { historyitem_type_ChartSpace } from '../../base/codes/objectTypes.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { type ChildField, DrawingRecord, recordEnd } from '../../shapes/binary/DrawingRecord.ts';
import { frameFields, registerFrameKind } from '../../shapes/binary/objectRecords.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { chartExSpace } from './extendedItems.ts';
import type { ChartInput, ChartList } from './ItemForm.ts';
import { chartSpace } from './spaceItems.ts';

// A chart among the drawings of a document is a frame that holds the items of the chart.

const content = (type: number, list: ChartList<CChartSpace>, isExtended: boolean): ChildField<CChartSpace> => ({
  types: [type],
  read(reader, into) {
    // The end is taken before the items, so the last seek lands there however far the list got.
    // With the end at 500 and the cursor at 120, the list gets 380 bytes.
    const end = recordEnd(reader.stream);
    const input: ChartInput = { reader, chart: into, links: [], crossings: [] };
    list.readInto(input, end - reader.stream.cur, into);
    into.correctAxes();
    reader.stream.Seek2(end);
  },
  write(writer, from) {
    if (from.isChartEx() === isExtended) writer.WriteRecord1(type, from, (space) => list.write(writer, space));
  },
});

const chartFrame = new DrawingRecord<CChartSpace>(
  () => makeObject(historyitem_type_ChartSpace, CChartSpace),
  [],
  [
    ...frameFields<CChartSpace>((space, properties) => space.setNvGraphicFramePr(properties)),
    content(GraphicFrameChild.Chart, chartSpace, false),
    content(GraphicFrameChild.ChartEx, chartExSpace, true),
  ],
);

for (const child of [GraphicFrameChild.Chart, GraphicFrameChild.ChartEx])
  registerFrameKind({ child, objectType: historyitem_type_ChartSpace, form: chartFrame });
