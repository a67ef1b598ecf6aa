/*
 * Reads the connection elements of a stored part into plain records. The name lists serve twice:
 * they give the interface its field types, and the constructor loops over them to fill those
 * fields, so a name added to a list is both typed and read. The compiler does not check the final
 * Object.assign against the interface. readConnections builds a record for each element below the
 * root and drops the deleted ones.
 */
import { findStoredPart } from '../../common/customxml/packageData.ts';
import { type XmlNode, XmlTree } from '../../common/customxml/XmlTree.ts';

const elements = ['dbPr', 'olapPr', 'webPr', 'textPr', 'parameters', 'extLst'] as const;
const texts = ['sourceFile', 'odcFile', 'name', 'description', 'credentials', 'singleSignOnId'] as const;
const numbers = [
  ...(['id', 'interval', 'type', 'reconnectionMethod'] as const),
  ...(['refreshedVersion', 'minRefreshableVersion'] as const),
] as const;
const flags = [
  ...(['keepAlive', 'savePassword', 'new', 'deleted', 'onlyUseConnectionFile'] as const),
  ...(['background', 'refreshOnLoad', 'saveData'] as const),
] as const;

type Fields<Names extends readonly string[], Value> = { [Name in Names[number]]: Value | null };

/** A connection to data elsewhere, as the file describes it. Nobody opens it. */
export interface CT_Connection
  extends Fields<typeof elements, XmlNode>,
    Fields<typeof texts, string>,
    Fields<typeof numbers, number>,
    Fields<typeof flags, boolean> {}
export class CT_Connection {
  constructor(node: XmlNode | null = null) {
    const fields: Record<string, unknown> = {};
    const children = [...(node?.elements() ?? [])];
    for (const name of elements) fields[name] = children.find(({ fullName }) => fullName === name) ?? null;
    const read = (names: readonly string[], take: (text: string) => unknown): void => {
      for (const name of names) {
        const text = node?.getAttribute(name) ?? null;
        fields[name] = text === null ? null : take(text);
      }
    };
    read(texts, (text) => text);
    // An absent attribute stays null, but text without a leading number becomes 0: "5" gives 5,
    // while "x" gives NaN and so 0.
    read(numbers, (text) => Number.parseInt(text, 10) || 0);
    read(flags, (text) => text === '1' || text === 'true');
    Object.assign(this, fields);
  }
}

/** The connections among the parts of a file, without those that somebody has deleted. */
export function readConnections(parts: Uint8Array | undefined): CT_Connection[] {
  const part = findStoredPart(parts, 'connections');
  const root = part && XmlTree.parse(new TextDecoder().decode(part))?.root;
  // A connection without the attribute has null here and stays. A missing part gives an empty
  // list.
  return Array.from(root?.elements() ?? [], (node) => new CT_Connection(node)).filter(({ deleted }) => !deleted);
}
