/*
 * Carries colours between their XML elements and binary records. Writing goes through describe,
 * which brings the element to a plain Value, then writes the attributes, the modifiers and, for
 * two kinds of element, a copy of the element as text. Reading takes these in the same order,
 * makes an element with elementOf, and prefers the kept copy if it still gives the recorded
 * colour. Other modules use the body through fields for a bare colour or for one inside a named
 * element.
 */
import { ColorAttribute } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { c_oKweColor } from '#pravik/common/base/codes/drawing.ts';
import { schemeColorNames } from '#pravik/common/base/codes/schemeColors.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { keptText } from '#pravik/common/base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import type { Field } from '../binary/List.ts';
import { readAttributeBlock } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { elementToText, XmlElement } from '../xml/XmlElement.ts';
import { readKeptXml } from '../xml/XmlTreeReader.ts';
import { percentage } from './units.ts';

const { COLOR_TYPE_SRGB, COLOR_TYPE_PRST, COLOR_TYPE_SCHEME, COLOR_TYPE_SYS, COLOR_TYPE_STYLE } = c_oKweColor;

/** Some scripts write the sign of web pages. */
const hex = (text: string | undefined): number => Number.parseInt(text?.replace('#', '') ?? '', 16) || 0;
/**
 * The mask drops whatever lies above 24 bits, and the padding keeps six digits: 255 gives 0000FF.
 */
const toHex = (rgb: number): string => (rgb & 0xffffff).toString(16).toUpperCase().padStart(6, '0');

/** The share of a light, 0 to 100,000, as a byte of a colour on the screen. */
function screenByte(share: string | undefined): number {
  // A missing or unreadable share counts as 0, and one outside the range is cut to its nearest
  // end.
  const light = Math.min(Math.max((percentage.encode(share ?? '0') ?? 0) / 100_000, 0), 1);
  // The sRGB transfer curve, with its straight piece near black: a light of 0.5 becomes about
  // 0.735, and so the byte 188.
  return Math.round(255 * (light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055));
}

/**
 * Takes all three parts as shares from 0 to 1, the hue as a share of a full turn. With hue 1/3,
 * saturation 1 and luminance 0.5 the amplitude is 0.5; k is 4 for red, 0 for green and 8 for blue,
 * which gives 0, 255 and 0.
 */
function hslToRgb(hue: number, saturation: number, luminance: number): number {
  const amplitude = saturation * Math.min(luminance, 1 - luminance);
  const channel = (shift: number): number => {
    const k = (shift + hue * 12) % 12;
    return Math.round(255 * (luminance - amplitude * Math.max(-1, Math.min(k - 3, 9 - k, 1))));
  };
  // The shifts 0, 8 and 4 belong to red, green and blue, in the order in which they are packed
  // from the high byte down.
  return (channel(0) << 16) | (channel(8) << 8) | channel(4);
}

/**
 * The common form between an element and a record. The kind says which of the other fields count:
 * rgb for plain colours and for the last look of a system colour, name for system, preset and
 * style colours, slot for scheme colours.
 */
interface Value {
  kind: number;
  rgb?: number;
  name?: string;
  slot?: number;
}

/**
 * Gives undefined for an element it does not know and for a scheme name outside the list;
 * colorBody then writes nothing.
 */
function describe(color: XmlElement): Value | undefined {
  const value = color.get('val');
  switch (color.name) {
    case 'a:srgbClr':
      return { kind: COLOR_TYPE_SRGB, rgb: hex(value) };
    case 'a:schemeClr': {
      // The record holds the place of the name in this list, so the order of the list is part of
      // the format.
      const slot = schemeColorNames.indexOf(value ?? '');
      return slot < 0 ? undefined : { kind: COLOR_TYPE_SCHEME, slot };
    }
    case 'a:sysClr': {
      // A file need not say how the colour looked: then the usual one is shown.
      const last = color.get('lastClr');
      return { kind: COLOR_TYPE_SYS, name: value ?? 'windowText', ...(last ? { rgb: hex(last) } : {}) };
    }
    case 'a:prstClr':
      return { kind: COLOR_TYPE_PRST, name: value ?? 'black' };
    // In styles of charts: a colour of the chart's own sequence.
    case 'cs:styleClr':
      return { kind: COLOR_TYPE_STYLE, name: value ?? 'auto' };
    case 'a:scrgbClr': {
      const [r, g, b] = ['r', 'g', 'b'].map((name) => screenByte(color.get(name)));
      return { kind: COLOR_TYPE_SRGB, rgb: (r! << 16) | (g! << 8) | b! };
    }
    case 'a:hslClr': {
      const part = (name: string): number => (percentage.encode(color.get(name) ?? '0') ?? 0) / 100_000;
      // A full turn is 21,600,000, as files count in 60,000ths of a degree: 7,200,000 is 120
      // degrees and gives 1/3.
      const hue = (Number(color.get('hue')) || 0) / 21_600_000;
      return { kind: COLOR_TYPE_SRGB, rgb: hslToRgb(hue, part('sat'), part('lum')) };
    }
  }
  return undefined;
}

/** What changes a colour, by name and amount, in the order in which it is done. */
export const modifiers: Body = {
  encode({ memory }, from) {
    for (const child of from.children) {
      const { name } = child;
      const amount = child.get('val');
      // Each modifier is an item of its own, all of type 0, so their order in the stream is the
      // only record of the order in which they apply.
      const mark = items.open(memory, 0);
      memory.WriteByte(g_nodeAttributeStart);
      memory.WriteByte(0);
      // Only the local name is stored, `lumMod` for `a:lumMod`; reading puts the prefix back.
      memory.WriteString2(name.slice(name.indexOf(':') + 1));
      // A modifier without an amount is written by name alone, and so comes back without a `val`.
      if (amount !== undefined) {
        memory.WriteByte(1);
        memory.WriteLong(percentage.encode(amount) ?? 0);
      }
      memory.WriteByte(g_nodeAttributeEnd);
      closeItem(memory, mark);
    }
  },
  decode: ({ stream }, length, into) => void readModifiers(stream, length, into),
};

/** Gives the colour as the file had it, where the record knows that. */
function readModifiers(stream: FT_Stream2, length: number, into: XmlElement): XmlElement | undefined {
  let own: XmlElement | undefined;
  items.read(
    stream,
    length,
    (_type, size) => {
      let name = '';
      let value: number | undefined;
      readAttributeBlock(stream, stream.cur + size, (index) => {
        if (index === 0) name = stream.GetString2();
        else if (index === 1) value = stream.GetLong();
        return index < 2;
      });
      // Works with or without a prefix in the record: for `lumMod` indexOf gives -1 and the slice
      // starts at 0. A modifier without a name is dropped.
      if (name) into.add(new XmlElement(`a:${name.slice(name.indexOf(':') + 1)}`, { val: value }));
    },
    (_type, size) => {
      own = readKeptXml(stream.GetString2LE(size));
    },
  );
  return own;
}

/** The ways to name a colour that the records do not have: these hold what is seen. */
const otherWays: readonly string[] = ['a:scrgbClr', 'a:hslClr'];

export const colorElements = [
  'a:scrgbClr',
  'a:srgbClr',
  'a:hslClr',
  'a:sysClr',
  'a:schemeClr',
  'a:prstClr',
  'cs:styleClr',
];

/**
 * The way back from describe. Linear and HSL colours share the kind of plain RGB, so from here
 * they come out as `a:srgbClr`; only the kept text can restore them.
 */
function elementOf({ kind, rgb, name, slot = 0 }: Value): XmlElement {
  switch (kind) {
    case COLOR_TYPE_SCHEME:
      return new XmlElement('a:schemeClr', { val: schemeColorNames[slot] ?? 'tx1' });
    case COLOR_TYPE_SYS:
      return new XmlElement('a:sysClr', { val: name ?? 'windowText', lastClr: rgb === undefined ? rgb : toHex(rgb) });
    case COLOR_TYPE_PRST:
      return new XmlElement('a:prstClr', { val: name ?? 'black' });
    case COLOR_TYPE_STYLE:
      return new XmlElement('cs:styleClr', { val: name ?? 'auto' });
    default:
      return new XmlElement('a:srgbClr', { val: toHex(rgb ?? 0) });
  }
}

/** The content of a colour record. */
export const colorBody: Body = {
  // The order matters: decode expects the attribute block first and reads everything after its end
  // as modifiers and kept text.
  encode(out, from) {
    const value = describe(from);
    if (!value) return;
    const { memory } = out;
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(ColorAttribute.Kind);
    memory.WriteByte(value.kind);
    // Compared with undefined because 0 is a real value here, black; the same holds below for slot
    // 0.
    if (value.rgb !== undefined) {
      memory.WriteByte(ColorAttribute.Rgb);
      memory.WriteLong(value.rgb);
    }
    if (value.name !== undefined) {
      memory.WriteByte(ColorAttribute.Name);
      memory.WriteString2(value.name);
    }
    if (value.slot !== undefined) {
      memory.WriteByte(ColorAttribute.Slot);
      memory.WriteByte(value.slot);
    }
    memory.WriteByte(g_nodeAttributeEnd);
    modifiers.encode(out, from);
    if (!otherWays.includes(from.name)) return;
    // The copy takes the attributes without the children, since the modifiers have been written as
    // records just before.
    const own = new XmlElement(from.name);
    own.attributes.push(...from.attributes);
    items.text(memory, keptText, elementToText(own));
  },
  decode({ stream }, length, into) {
    const end = stream.cur + length;
    // Kind 0 stands for none read: if the block brings no other, no element is added.
    const value: Value = { kind: 0 };
    readAttributeBlock(stream, end, (index) => {
      if (index === ColorAttribute.Kind) value.kind = stream.GetUChar();
      else if (index === ColorAttribute.Rgb) value.rgb = stream.GetLong();
      else if (index === ColorAttribute.Name) value.name = stream.GetString2();
      else if (index === ColorAttribute.Slot) value.slot = stream.GetUChar();
      else return false;
      return true;
    });
    if (!value.kind) return;
    const usual = elementOf(value);
    const own = readModifiers(stream, end - stream.cur, usual);
    // The kept element counts only while it still works out to the recorded RGB. If the record now
    // says 0x0000FF and the kept HSL gives 0x00FF00, the colour was changed since, and the plain
    // element is used.
    const isSame = own && otherWays.includes(own.name) && describe(own)?.rgb === value.rgb;
    // The kept text has no modifiers, so those just read from the records are moved over to it.
    if (isSame) own.children = usual.children;
    into.add(isSame ? own : usual);
  },
};

/** A colour as a child record, whichever of its elements stands in the file. */
export const color = (type: number): Field => ({
  items: [type],
  elements: colorElements,
  encode(out, framing, from) {
    const mark = framing.open(out.memory, type);
    colorBody.encode(out, from);
    closeItem(out.memory, mark);
  },
  decode: (input, _type, length, into) => colorBody.decode(input, length, into),
});

/** A colour within an element of its own. */
export const coloredElement = (name: string, type: number): Field => ({
  items: [type],
  elements: [name],
  encode(out, framing, from) {
    // Only the first colour among the children is written; an element without one leaves no
    // record.
    const found = from.children.find((child) => colorElements.includes(child.name));
    if (!found) return;
    const mark = framing.open(out.memory, type);
    colorBody.encode(out, found);
    closeItem(out.memory, mark);
  },
  decode(input, _type, length, into) {
    const element = new XmlElement(name);
    colorBody.decode(input, length, element);
    // colorBody adds nothing when the record names no kind, and then the outer element is left out
    // too.
    if (element.children.length > 0) into.add(element);
  },
});
