import { DataModelChild, SmartArtChild } from '../base/codes/binary/diagramBinary.ts';
import { FileStream } from '../base/memory/FT_Stream2.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../shapes/binary/BinaryPPTYLoader.ts';
import { child, DrawingRecord, within } from '../shapes/binary/DrawingRecord.ts';
import { type BgFormat, backgroundForm, type Whole, wholeForm } from './model/DataModel.ts';
import { recordsOf } from './parts.ts';

/** What lies behind the shapes of a diagram: a fill with effects, and a line around all. */
export interface DiagramGround {
  bg: BgFormat | null;
  whole: Whole | null;
}

const { Points, Connections, Pictures, Whole: Around, Background } = DataModelChild;
const form = within<DiagramGround>(
  0,
  new DrawingRecord<DiagramGround>(() => ({ bg: null, whole: null }), null, [
    { types: [Points, Connections, Pictures], read: ({ stream }) => stream.SkipRecord(), write: () => undefined },
    child(Around, 'whole', wholeForm),
    child(Background, 'bg', backgroundForm),
  ]),
);

/** Reads it alone from the record of a diagram: most are only looked at, and their items aren't needed for that. */
export function readGround(record: Uint8Array): DiagramGround | null {
  for (const { type, bytes } of recordsOf(record)) {
    if (type !== SmartArtChild.Data) continue;
    const reader = new BinaryPPTYLoader();
    reader.stream = new FileStream(bytes);
    reader.stream.Skip2(1);
    return ExecuteNoHistory(() => form.read(reader), null, []);
  }
  return null;
}
