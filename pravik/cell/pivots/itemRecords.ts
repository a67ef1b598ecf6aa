import type { XmlNode } from '../../common/customxml/XmlTree.ts';
import type { AttributeGetter, EntityDecoder } from '../../common/xml/EasySAXParser.ts';
import { type ParseContext, SaxParserBase } from '../../common/xml/SaxParserBase.ts';
import { attributesOf } from '../styles/xmlValues.ts';
import { makeNode } from './records.ts';

// Elements that few pivot caches have, read when they are there.

/** Lets a record read an element and what that holds. */
function readInto<
  Own extends ParseContext & { readAttributes?(attributes: AttributeGetter, decode: EntityDecoder): void },
>(record: Own, node: XmlNode): Own {
  const begin: ParseContext = {
    onStartNode(_name, attributes, decode) {
      record.readAttributes?.(attributes, decode);
      return record;
    },
  };
  new SaxParserBase().parse(node.toString(), begin);
  return record;
}
const numberIn = (attributes: AttributeGetter, name: string): number => Number(attributesOf(attributes)[name]) || 0;

/** A property of a member of a data model, by its place. */
export class CT_X implements ParseContext {
  v = 0;
  readAttributes(attributes: AttributeGetter): void {
    this.v = numberIn(attributes, 'v');
  }
  onStartNode(): null {
    return null;
  }
}

/** Members of a data model that belong together. */
export class CT_Tuples implements ParseContext {
  readonly tpl: Readonly<Record<string, string | undefined>>[] = [];
  onStartNode(name: string, attributes: AttributeGetter): null {
    if (name === 'tpl') this.tpl.push({ ...attributesOf(attributes) });
    return null;
  }
}

/** An error among the values of a field. In a data model it may belong to some members. */
export class CT_Error implements ParseContext {
  readonly tpls: CT_Tuples[] = [];
  readonly x: CT_X[] = [];

  constructor(readonly name: string) {}

  onStartNode(name: string, attributes: AttributeGetter): ParseContext | null {
    if (name === 'tpls') {
      const tuples = new CT_Tuples();
      this.tpls.push(tuples);
      return tuples;
    }
    if (name !== 'x') return null;
    const property = new CT_X();
    property.readAttributes(attributes);
    this.x.push(property);
    return property;
  }

  static of(node: XmlNode): CT_Error {
    const error = new CT_Error(node.getAttribute('v') ?? '');
    return node.children.length > 0 ? readInto(error, node) : error;
  }
  toNodes(): XmlNode[] {
    const tuples = this.tpls.map(({ tpl }) =>
      makeNode(
        'tpls',
        { c: tpl.length },
        tpl.map(({ fld = null, hier = null, item = null }) => makeNode('tpl', { fld, hier, item })),
      ),
    );
    return [...tuples, ...this.x.map(({ v }) => makeNode('x', { v }))];
  }
}

/** The items that a part of a pivot table is about, by their places, with their fields. */
export class CT_PivotArea implements ParseContext {
  readonly references: { readonly field: number; readonly items: number[] }[] = [];
  onStartNode(name: string, attributes: AttributeGetter): ParseContext | null {
    if (name === 'reference') this.references.push({ field: numberIn(attributes, 'field'), items: [] });
    else if (name === 'x') this.references.at(-1)?.items.push(numberIn(attributes, 'v'));
    return name === 'references' || name === 'reference' ? this : null;
  }
}

/** What newer programs have added, by its addresses. */
export class CT_ExtensionList implements ParseContext {
  readonly uris: string[] = [];
  onStartNode(name: string, attributes: AttributeGetter): null {
    if (name === 'ext') this.uris.push(attributesOf(attributes)['uri'] ?? '');
    return null;
  }
}

/** An item that a formula works out from others. */
export class CT_CalculatedItem implements ParseContext {
  formula = '';
  pivotArea: CT_PivotArea | null = null;
  extLst: CT_ExtensionList | null = null;

  readAttributes(attributes: AttributeGetter, decode: EntityDecoder): void {
    this.formula = decode(attributesOf(attributes)['formula'] ?? '');
  }
  onStartNode(name: string): ParseContext | null {
    if (name === 'pivotArea') {
      this.pivotArea = new CT_PivotArea();
      return this.pivotArea;
    }
    if (name !== 'extLst') return null;
    this.extLst = new CT_ExtensionList();
    return this.extLst;
  }

  static of(node: XmlNode): CT_CalculatedItem {
    return readInto(new CT_CalculatedItem(), node);
  }
}
