import { SmartArtChild } from '#pravik/common/base/codes/binary/diagramBinary.ts';
import { GraphicFrameChild, GraphicObjectType } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { isSameBytes } from '#pravik/common/base/memory/isSameBytes.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Field } from '../../binary/List.ts';
import { within } from '../../binary/Record.ts';
import { encodeWhole } from '../../binary/rest.ts';
import { type Body, type Encoder, inPart, type SourcePart } from '../../binary/state.ts';
import { namespaces } from '../../xml/namespaces.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { finishEquations } from '../equationsInDrawings.ts';
import { shapeTree } from '../shapeTree.ts';
import { dataModel } from './data.ts';
import { diagramColors, diagramStyle } from './definitions.ts';
import { diagramLayout } from './layout.ts';

// A diagram has five parts in a file: its data, three definitions, and the shapes that it had when it was saved.

/** The parts that the element in the frame names. */
const definitions: readonly (readonly [item: number, key: string, type: PartType, root: string, body: Body])[] = [
  [SmartArtChild.Data, 'r:dm', Types.diagramData, 'dgm:dataModel', within(0, dataModel)],
  [SmartArtChild.Colors, 'r:cs', Types.diagramColors, 'dgm:colorsDef', diagramColors],
  [SmartArtChild.Layout, 'r:lo', Types.diagramLayout, 'dgm:layoutDef', diagramLayout],
  [SmartArtChild.Style, 'r:qs', Types.diagramStyle, 'dgm:styleDef', diagramStyle],
];

/** The shapes are a group within a record of their own. */
const drawing = within(0, within(GraphicObjectType.Group, shapeTree('dsp').group));
const extension = namespaces['dsp']!;

const numberOf = (part: string | undefined): string | undefined => part?.match(/\d*(?=\.xml$)/)?.[0];

/** What the data say of the shapes is made anew, and taken from them. */
function takeExtension(data: XmlElement | undefined): XmlElement | undefined {
  const list = data?.peek('dgm:extLst');
  const known = list?.children.find((one) => one.peek('dsp:dataModelExt'));
  if (!data || !list || !known) return undefined;
  list.children = list.children.filter((one) => one !== known);
  if (list.children.length === 0) data.children = data.children.filter((one) => one !== list);
  return known.children[0];
}

/**
 * The data know the shapes by a relationship of the part that shows the diagram. Where the data are damaged or lost, the
 * shapes are those with the number of the other parts.
 */
function drawingOf(out: Encoder, frame: XmlElement, data: XmlElement | undefined): SourcePart | undefined {
  const { part } = out;
  const known = takeExtension(data);
  if (known) return part.open(known.get('relId') ?? '');
  // Whole data that know no shapes have none: those of the number are another diagram's.
  if (data?.peek('dgm:whole')) return undefined;
  const [number] = definitions.flatMap(([, key]) => numberOf(part.target(frame.get(key) ?? '', true)) ?? []);
  const id = part.idsOf(Types.diagramDrawing.relationType).find((one) => numberOf(part.target(one, true)) === number);
  return id === undefined ? undefined : part.open(id);
}

function encodePart(out: Encoder, item: number, part: SourcePart, body: Body, root: XmlElement): void {
  const mark = items.open(out.memory, item);
  inPart(out, part.links, () => encodeWhole(out, body, root));
  closeItem(out.memory, mark);
}

interface WrittenDefinition {
  readonly item: number;
  readonly bytes: Uint8Array;
  readonly written: Uint8Array;
}
/** So many bytes of definitions are kept while a file is read. */
const mostKept = 2 ** 22;
/** By what the file is written to. */
const writtenDefinitions = new WeakMap<CMemory, WrittenDefinition[]>();

/** The diagrams of a file mostly share a few definitions, of which each has a copy: the next one is written as the first. */
function encodeDefinition(out: Encoder, item: number, part: SourcePart, body: Body): void {
  const { memory } = out;
  const bytes = part.links.isEmpty ? part.readBytes() : undefined;
  const known = writtenDefinitions.get(memory) ?? [];
  const same = bytes && known.find((one) => one.item === item && isSameBytes(one.bytes, bytes));
  if (same) {
    memory.WriteBuffer(same.written);
    return;
  }
  const root = part.readRoot();
  if (!root) return;
  const start = memory.pos;
  encodePart(out, item, part, body, root);
  const size = known.reduce((sum, one) => sum + one.bytes.length + one.written.length, 0);
  if (!bytes || size > mostKept) return;
  known.push({ item, bytes, written: memory.GetDataUint8(start) });
  writtenDefinitions.set(memory, known);
}

/** A diagram as the content of a graphic frame. */
export const smartArt: Field = {
  items: [GraphicFrameChild.SmartArt],
  elements: ['dgm:relIds'],
  encode(out, framing, from) {
    const mark = framing.open(out.memory, GraphicFrameChild.SmartArt);
    for (const [item, key, , , body] of definitions) {
      const part = out.part.open(from.get(key) ?? '');
      if (item !== SmartArtChild.Data) {
        if (part) encodeDefinition(out, item, part, body);
        continue;
      }
      const root = part?.readRoot();
      const shapes = drawingOf(out, from, root);
      const tree = shapes?.readRoot()?.child('dsp:spTree');
      if (shapes && tree) encodePart(out, SmartArtChild.Drawing, shapes, drawing, tree);
      if (part && root) encodePart(out, item, part, body, root);
    }
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    const { stream } = input;
    const relations = into.add(new XmlElement('dgm:relIds'));
    let shapes: string | undefined;
    items.read(stream, length, (item, size) => {
      if (item === SmartArtChild.Drawing) {
        shapes = input.part.add(Types.diagramDrawing, (links) => {
          const tree = new XmlElement('dsp:spTree');
          inPart(input, links, () => drawing.decode(input, size, tree));
          finishEquations(tree);
          return xml('dsp:drawing', {}, tree);
        });
        return;
      }
      const [, key, type, name, body] = definitions.find((definition) => definition[0] === item) ?? [];
      if (!key) return;
      const id = input.part.add(type!, (links) => {
        const root = new XmlElement(name!);
        inPart(input, links, () => body!.decode(input, size, root));
        if (item === SmartArtChild.Data) finishEquations(root);
        if (item === SmartArtChild.Data && shapes) {
          const known = xml('dsp:dataModelExt', { relId: shapes, minVer: namespaces['dgm'] });
          root.obtain('dgm:extLst').add(xml('a:ext', { uri: extension }, known));
        }
        return root;
      });
      relations.set(key, id);
    });
  },
};
