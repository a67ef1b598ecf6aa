import {
  ConnectorAttribute,
  PlaceholderOrient,
  PlaceholderSize,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import * as placeholders from '#pravik/common/base/codes/placeholders.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { type Field, group } from '../binary/List.ts';
import { Record, type RecordAttribute, readAttributeBlock } from '../binary/Record.ts';
import { encodeWhole, readRest } from '../binary/rest.ts';
import type { Body, SourceLinks, TargetLinks } from '../binary/state.ts';
import { choice, long, onOff, text, unsigned } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';

const placeholderTypes = Object.fromEntries(
  Object.entries(placeholders).flatMap(([name, type]) =>
    name.startsWith('phType_') ? [[name.slice('phType_'.length), type as number]] : [],
  ),
);

/** Only in the record: the text of the link keeps the colour that it has, which files say in an extension. */
const ownColor = 'ownColor';

const linkAttributes = new Record([
  [0, 'id', text],
  [1, 'invalidUrl', text],
  [2, 'action', text],
  [3, 'tgtFrame', text],
  [4, 'tooltip', text],
  [5, 'history', onOff],
  [6, 'highlightClick', onOff],
  [7, 'endSnd', onOff],
  [8, ownColor, onOff],
]);

const slideAction = 'ppaction://hlinksldjump';
const slideName = /^slide(\d+)\.xml$/;

function addressOf(part: SourceLinks, id: string): string | undefined {
  const place = part.slide(id);
  if (place !== undefined) return `slide${place + 1}.xml`;
  const target = part.target(id);
  if (!target?.startsWith('/')) return target;
  const kept = part.keep(id);
  // Some files tell a place in the same file as if it were a part.
  if (kept === undefined) return target.slice(target.lastIndexOf('/') + 1);
  // Addresses of other computers, too, may begin like the name of a part.
  return kept.startsWith('/') ? kept : target;
}

function relationTo(part: TargetLinks, address: string, action: string | undefined): string {
  const slide = action === slideAction && slideName.exec(address)?.[1];
  if (slide) return part.slide(Number(slide) - 1) ?? '';
  return (address.startsWith('/') ? part.kept(address) : undefined) ?? part.link(address);
}

const isOfTextColor = (link: XmlElement): boolean =>
  link
    .peek('a:extLst')
    ?.children.some(({ children: [own] }) => own?.name.endsWith('hlinkClr') && own.get('val') === 'tx') ?? false;

/** A hyperlink of a drawing or a text: the record holds its address, the file a relationship to it. */
export const hyperlink: Body = {
  framing: items,
  encode(out, from) {
    const id = from.get('r:id');
    // Older drawings tell the address itself.
    from.set('id', (id ? addressOf(out.part, id) : from.get('id')) ?? '');
    if (isOfTextColor(from)) from.set(ownColor, '1');
    linkAttributes.encode(out, from);
  },
  decode(input, length, into) {
    linkAttributes.decode(input, length, into);
    const address = into.get('id');
    for (const name of ['id', ownColor]) {
      const at = into.attributes.indexOf(name);
      if (at >= 0) into.attributes.splice(at, 2);
    }
    const action = into.get('action');
    const id = address ? relationTo(input.part, address, action) : '';
    into.set('r:id', id);
    // A jump needs a slide. Where that has gone, the link does nothing.
    if (action === slideAction && !id) into.set('action', 'ppaction://noaction');
  },
};

export const drawingProperties = new Record(
  [
    [0, 'id', unsigned],
    [1, 'name', text],
    [2, 'hidden', onOff],
    [3, 'title', text],
    [4, 'descr', text],
  ],
  [group('a:hlinkClick', 0, hyperlink), group('a:hlinkHover', 1, hyperlink)],
);

/** How the elements that tell what a drawing is are called, for each kind of drawing and of document. */
export interface NonVisualNames {
  /** Around the others; text documents have none for shapes. */
  holder?: string;
  properties: string;
  locks: string;
  /** The element with the flags, and their names by place. An empty name is no flag. */
  lockFlags: string;
  flags: readonly string[];
  /** What a slide says of the drawing besides: the placeholder that it fills. */
  onSlide?: string;
}

/** Joins the locks with the shapes that a connector joins. */
function locksOf({ flags, lockFlags }: NonVisualNames): Body {
  const attributes: RecordAttribute[] = flags.flatMap((name, index) => (name ? [[index, name, onOff] as const] : []));
  const joints = [
    ['a:stCxn', 'id', ConnectorAttribute.StartId],
    ['a:stCxn', 'idx', ConnectorAttribute.StartSite],
    ['a:endCxn', 'id', ConnectorAttribute.EndId],
    ['a:endCxn', 'idx', ConnectorAttribute.EndSite],
  ] as const;
  return {
    framing: items,
    encode({ memory }, from) {
      const locks = from.child(lockFlags);
      if (locks) locks.isValue = true;
      memory.WriteByte(g_nodeAttributeStart);
      for (const [index, name] of attributes) {
        // Whether a shape is a text box stands on the outer element.
        const value = name === 'txBox' ? from.get(name) : locks?.get(name);
        if (value === undefined) continue;
        memory.WriteByte(index);
        memory.WriteByte(onOff.encode(value)!);
      }
      for (const [element, name, index] of joints) {
        const value = long.encode(from.child(element)?.get(name) ?? '');
        if (value === undefined) continue;
        memory.WriteByte(index);
        memory.WriteLong(value);
      }
      memory.WriteByte(g_nodeAttributeEnd);
    },
    decode(input, length, into) {
      const { stream } = input;
      const end = stream.cur + length;
      readAttributeBlock(stream, end, (index) => {
        const joint = joints.find((known) => known[2] === index);
        if (joint) {
          into.obtain(joint[0]).set(joint[1], stream.GetULong());
          return true;
        }
        const name = flags[index];
        if (!name) return false;
        const owner = name === 'txBox' ? into : into.obtain(lockFlags);
        owner.set(name, stream.GetUChar());
        return true;
      });
      into.children.sort((first, second) => Number(second.name === lockFlags) - Number(first.name === lockFlags));
      readRest(input, end - stream.cur, into, (name) => (name === lockFlags ? 0 : 1));
    },
  };
}

const placeholder = new Record([
  [4, 'type', choice(placeholderTypes)],
  [2, 'orient', choice(PlaceholderOrient)],
  [3, 'sz', choice(PlaceholderSize)],
  [1, 'idx', text],
  [0, 'hasCustomPrompt', onOff],
]);

const slideProperties = new Record(
  [
    [0, 'isPhoto', onOff],
    [1, 'userDrawn', onOff],
  ],
  [group('p:ph', 0, placeholder)],
);

/** What a drawing is: its number and name, its locks. */
export function nonVisual(type: number, names: NonVisualNames): Field {
  const fields = [group(names.properties, 0, drawingProperties), group(names.locks, 1, locksOf(names))];
  if (names.onSlide) fields.push(group(names.onSlide, 2, slideProperties));
  const record = new Record(null, fields);
  return {
    items: [type],
    encode(out, framing, from) {
      const mark = framing.open(out.memory, type);
      const holder = names.holder && from.child(names.holder);
      if (holder) encodeWhole(out, record, holder);
      else if (!names.holder) record.encode(out, from);
      closeItem(out.memory, mark);
    },
    decode(input, _type, length, into) {
      const holder = names.holder ? into.add(new XmlElement(names.holder)) : into;
      record.decode(input, length, holder);
      // Files want the element of the locks even where nothing is locked.
      holder.obtain(names.locks);
      if (names.onSlide) holder.obtain(names.onSlide);
      record.children.sort(holder.children);
    },
  };
}
