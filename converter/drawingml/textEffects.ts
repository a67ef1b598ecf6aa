/*
 * Lets the text effects of documents use the converters for drawings. Elements are copied under
 * the names of drawings before encoding, and decoded ones are copied back under `w14:` names, with
 * `alpha` turned round each way. Outline and fill share one wrapper around a body, while glow,
 * shadow and reflection each pass through a temporary effect list. The same renaming also serves
 * to give letters the fill or line of a shape.
 */
import { c_oSerProp_rPrType as T } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { LigaturesType } from '#pravik/common/base/codes/ligatures.ts';
import { closeItem } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, value } from '../binary/List.ts';
import type { Body } from '../binary/state.ts';
import { choice } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { effectList } from './effects.ts';
import { fillKinds } from './fills.ts';
import { lineBody } from './lines.ts';

// Text of documents can be filled, outlined and lit like a shape. Its elements are those of drawings under other names. But
// its `alpha` tells how much is seen through a colour; in drawings it tells how little.

const whole = 100_000;

/**
 * Makes a deep copy and leaves the given element as it was. Names with another prefix than `from`
 * stay the same.
 */
function rename(element: XmlElement, from: string, to: string): XmlElement {
  const swap = (name: string): string => (name.startsWith(from) ? to + name.slice(from.length) : name);
  const copy = new XmlElement(swap(element.name));
  const { attributes } = element;
  // Attributes of drawings have no prefix.
  for (let i = 0; i < attributes.length; i += 2) {
    const name = attributes[i]!;
    const given = attributes[i + 1]!;
    // Opacity and transparency add up to the whole: 30000 becomes 70000, and the same step turns
    // it back. The test uses the old name, hence `from`.
    const turned = element.name === `${from}alpha` ? String(whole - Number.parseInt(given, 10)) : given;
    // Towards drawings, `w14:val` becomes `val`; a name without a colon stays whole, since
    // `indexOf` gives -1 and the slice then starts at 0.
    copy.attributes.push(to === 'a:' ? name.slice(name.indexOf(':') + 1) : `w14:${name}`, turned);
  }
  copy.children = element.children.map((child) => rename(child, from, to));
  return copy;
}

const toDrawing = (element: XmlElement): XmlElement => rename(element, 'w14:', 'a:');
const toText = (element: XmlElement): XmlElement => rename(element, 'a:', 'w14:');

/** The fill or the line of a shape, as letters have it. */
export function lookOfLetters(drawn: XmlElement): XmlElement {
  const look = toText(drawn);
  const isLine = drawn.name === 'a:ln';
  const named = new XmlElement(isLine ? 'w14:textOutline' : 'w14:textFill');
  if (isLine) named.attributes.push(...look.attributes);
  // A line hands over its children and its own element disappears, while a fill stays whole as the
  // single child: `w14:textFill` around `w14:solidFill`, for example.
  named.children = isLine ? look.children : [look];
  return named;
}

function drawn(name: string, item: number, body: Body): Field {
  return {
    items: [item],
    elements: [name],
    encode(out, framing, from) {
      const mark = framing.open(out.memory, item);
      body.encode(out, toDrawing(from));
      closeItem(out.memory, mark);
    },
    decode(input, _item, length, into) {
      // Has the prefix of drawings only so that `toText` can restore exactly `name` along with the
      // content.
      const holder = new XmlElement(name.replace('w14:', 'a:'));
      body.decode(input, length, holder);
      into.add(toText(holder));
    },
  };
}

/**
 * A table is needed because the shadow changes more than its prefix.
 */
const lights: Readonly<Record<string, string>> = {
  'w14:glow': 'a:glow',
  'w14:shadow': 'a:outerShdw',
  'w14:reflection': 'a:reflection',
};

/** Each light stands in a list of effects of its own. */
const light: Field = {
  items: [T.TextEffects],
  elements: Object.keys(lights),
  encode(out, framing, from) {
    const effect = new XmlElement(lights[from.name]!);
    // Only attributes and children are taken from the renamed copy: its name would be `a:shadow`,
    // which is not the name in the table.
    const { attributes, children } = toDrawing(from);
    effect.attributes.push(...attributes);
    effect.children = children;
    const list = new XmlElement('a:effectLst');
    list.add(effect);
    const mark = framing.open(out.memory, T.TextEffects);
    effectList.encode(out, list);
    closeItem(out.memory, mark);
  },
  decode(input, _item, length, into) {
    const list = new XmlElement('a:effectLst');
    effectList.decode(input, length, list);
    // One list may hold several effects, and each becomes an element of its own. Kinds without an
    // entry in the table are dropped.
    for (const effect of list.children) {
      const name = Object.keys(lights).find((key) => lights[key] === effect.name);
      if (!name) continue;
      const element = new XmlElement(name);
      const { attributes, children } = toText(effect);
      element.attributes.push(...attributes);
      element.children = children;
      into.add(element);
    }
  },
};

const fillBody: Body = {
  encode: (out, from) => fillKinds.encode(out, from),
  decode: (input, length, into) => fillKinds.decode(input, length, into),
};

export const textEffects: readonly Field[] = [
  light,
  drawn('w14:textOutline', T.TextOutline, lineBody),
  drawn('w14:textFill', T.TextFill, fillBody),
  value('w14:ligatures', T.Ligatures, choice(ligatureWords()), 'w14:val'),
];

/**
 * Has to stay a function declaration: `textEffects` calls it further up while the module loads,
 * when a constant would not be set yet.
 */
function ligatureWords(): Record<string, number> {
  return Object.fromEntries(
    Object.entries(LigaturesType).map(([name, kind]) => [name[0]!.toLowerCase() + name.slice(1), kind]),
  );
}
