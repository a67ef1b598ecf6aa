import { diagramChanges } from '../base/codes/diagramChanges.ts';
import type { FieldKind } from '../base/records/record.ts';
import { propertyChange } from '../history/changes/CChangesBaseProperty.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { DiagramTexts } from './DiagramTexts.ts';
import type { DiagramParts } from './parts.ts';
import type { SmartArt } from './SmartArt.ts';

/** The shapes of a layout with what they were made from. */
export interface DiagramLayout {
  readonly parts: DiagramParts | null;
  readonly members: CGraphicObjectBase[];
  readonly texts: DiagramTexts | null;
  /** That of the frame for which it was made; null where that is still to be seen. */
  readonly size: FrameSize | null;
}
/** All that a command changes: an undo brings the very shapes back, which older steps may be about. */
export interface DiagramState extends DiagramLayout {
  readonly record: Uint8Array | undefined;
  /** Tells the layouts of a diagram apart: everybody makes the shapes himself, and names them after theirs. */
  readonly layout: string;
}
export interface FrameSize {
  readonly width: number;
  readonly height: number;
}
export const noLayout: DiagramLayout = { parts: null, members: [], texts: null, size: null };
/** To others, a state is its record: they make the shapes from that. */
const stateKind: FieldKind<DiagramState> = {
  copy: (state) => state,
  isEqual: Object.is,
  write(writer, { record, layout }) {
    writer.WriteString2(layout);
    writer.WriteLong(record?.length ?? 0);
    if (record) writer.WriteBuffer(record);
  },
  read: (reader) => ({ layout: reader.GetString2(), record: reader.GetBuffer(reader.GetLong()), ...noLayout }),
};
export const CChangesDiagram = propertyChange(
  diagramChanges.smartArt.dataModel,
  stateKind,
  (diagram: SmartArt, state) => {
    if (state) diagram.takeState(state);
  },
);

/** Where others have changed the diagram meanwhile, the command is carried out anew: nobody's items are lost. */
export class OwnDiagramChange extends CChangesDiagram {
  constructor(
    diagram: SmartArt,
    before: DiagramState,
    after: DiagramState,
    private readonly again: () => OwnDiagramChange | null,
  ) {
    super(diagram, before, after);
  }
  override onTopOf(): OwnDiagramChange | null {
    return this.again();
  }
  protected override like(before: DiagramState, after: DiagramState): this {
    return new CChangesDiagram(this.Class, before, after) as this;
  }
}
