import { attributeText } from '../../../common/customxml/XmlTree.ts';
import { decodeXml } from '../../../common/xml/entities.ts';

/** What a field of a pivot table says of one of its values, or of its subtotal. */
export interface PivotItem {
  /** A caption of its own. */
  n: string | null;
  /** What the entry is for, where it isn't one of the values. */
  t: string | null;
  /** The place among the values of the cache. */
  x: number | null;
  /** Hidden. */
  h: boolean;
  /** Unfolded. */
  sd: boolean;
  /** The source doesn't have it any more. */
  m: boolean;
  /** All else that the file says of it, as it is written there. */
  rest: string;
}

const usual: Readonly<PivotItem> = { n: null, t: null, x: null, h: false, sd: true, m: false, rest: '' };
export const makeItem = (values: Partial<PivotItem>): PivotItem => ({ ...usual, ...values });

// Fields have items by the hundred thousand, most of which say nothing but their place.
const entry = /<item(?: x="(\d+)"\s*\/|(?=[\s/>])((?:[^>"']|"[^"]*"|'[^']*')*))>/g;
const attribute = /\s([^\s=]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

function readItem(attributes: string): PivotItem {
  const item = { ...usual };
  for (const [whole, name, plain, single = ''] of attributes.matchAll(attribute)) {
    const text = decodeXml(plain ?? single);
    const isOn = text === '1' || text === 'true';
    if (name === 'n' || name === 't') item[name] = text;
    else if (name === 'h' || name === 'sd' || name === 'm') item[name] = isOn;
    else if (name === 'x') item.x = Number.parseInt(text, 10) || 0;
    else item.rest += whole;
  }
  return item;
}

/** The items that a text has as elements. */
export function readItems(text: string): PivotItem[] {
  const items: PivotItem[] = [];
  for (const [, x, attributes = ''] of text.matchAll(entry))
    items.push(x === undefined ? readItem(attributes) : makeItem({ x: Number(x) }));
  return items;
}

const written = (name: string, value: string | null): string =>
  value === null ? '' : ` ${name}="${attributeText(value)}"`;

export function writeItems(items: readonly PivotItem[]): string {
  let text = '';
  for (const { n, t, x, h, sd, m, rest } of items) {
    const flags = `${h ? ' h="1"' : ''}${sd ? '' : ' sd="0"'}${m ? ' m="1"' : ''}`;
    text += `<item${written('n', n)}${written('t', t)}${flags}${rest}${x === null ? '' : ` x="${x}"`}/>`;
  }
  return text;
}
