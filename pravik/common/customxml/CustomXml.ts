import { historyitem_type_CustomXml } from '../base/codes/objectTypes.ts';
import { editor, History } from '../base/globals.ts';
import { registerObjectClass } from '../base/ids/objectClasses.ts';
import type { CMemory } from '../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { CBaseObject } from '../format/base/CBaseObject.ts';
import { CustomXMLSchemaRefs } from './CustomXMLSchemaRefs.ts';
import type { CustomXmlManager } from './CustomXmlManager.ts';
import { CustomXmlPrefixMappings } from './CustomXmlPrefixMappings.ts';
import {
  CChangesCustomXmlContentEnd,
  CChangesCustomXmlContentPart,
  CChangesCustomXmlContentStart,
} from './customXmlChanges.ts';
import { type DataPlace, findPlaces, parsePath } from './findPlace.ts';
import { XmlTree } from './XmlTree.ts';

/** The longest text that one change carries. */
const longestPiece = 1_048_576;

function newItemId(): string {
  const digits = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0'));
  const groups = [4, 2, 2, 2, 6].map((size) => digits.splice(0, size).join(''));
  return `{${groups.join('-').toUpperCase()}}`;
}

/** Data that stands beside the text of a document. */
export class CustomXml extends CBaseObject {
  Parent: CustomXmlManager | null;
  itemId: string;
  readonly nsManager = new CustomXmlPrefixMappings();
  schemaRefs: CustomXMLSchemaRefs;
  /** Who asked last for a place in the data. */
  oContentLink: object | null = null;
  /** The text as it was read or set, until somebody changes a place in it. */
  m_aCustomXmlData = '';
  /** The text that was recorded last. */
  m_aBinaryData: string | undefined;
  /** Read when somebody asks for a place; null where the text is no data. */
  private tree: XmlTree | null | undefined;
  private isChanged = false;
  /** The text is no longer that of the file. */
  isEdited = false;

  constructor(manager: CustomXmlManager | null = null, itemId = '', schemaRefs: readonly string[] = [], text = '') {
    super();
    this.Parent = manager;
    this.itemId = itemId || newItemId();
    this.schemaRefs = new CustomXMLSchemaRefs(schemaRefs);
    this.addContentByXMLString(text);
  }

  override getObjectType(): number {
    return historyitem_type_CustomXml;
  }

  addContentByXMLString(text: string): void {
    this.m_aCustomXmlData = text;
    this.tree = undefined;
    this.isChanged = false;
  }

  get content(): XmlTree | null {
    if (this.tree === undefined) {
      this.tree = XmlTree.parse(this.m_aCustomXmlData);
      for (const [prefix, namespace] of this.tree?.root.declared() ?? [])
        this.nsManager.addNamespace(prefix, namespace);
    }
    return this.tree;
  }

  get nsURI(): string {
    return this.content?.root.namespace ?? '';
  }

  /** Whether the part belongs to a namespace. */
  checkUrl(namespace: string): boolean {
    return namespace !== '' && this.nsURI === namespace;
  }

  getText(): string {
    if (this.isChanged && this.tree) {
      this.m_aCustomXmlData = this.tree.toString();
      this.isChanged = false;
    }
    return this.m_aCustomXmlData;
  }

  /** The places that a path leads to; none for a path that says more than names, positions and attributes. */
  findElementByXPath(xpath: string, mappings?: ReadonlyMap<string, string>): DataPlace[] {
    const { content, nsManager } = this;
    const steps = content && parsePath(xpath, (prefix) => mappings?.get(prefix) ?? nsManager.getNamespace(prefix));
    if (!steps) return [];
    return findPlaces(content.root, steps).map((place) => ({
      getText: () => place.getText(),
      setText: (text) => {
        place.setText(text);
        this.isChanged = true;
        this.isEdited = true;
      },
    }));
  }

  /** Puts another text in the place of the part's own, as a change that can be undone. */
  writeContent(before: string, after: string): void {
    const pieces = Math.ceil(Math.max(before.length, after.length) / longestPiece);
    History.Add(new CChangesCustomXmlContentStart(this));
    for (let piece = 0; piece < pieces; piece++) {
      const from = piece * longestPiece;
      const [old, next] = [before, after].map((text) => text.slice(from, from + longestPiece));
      History.Add(new CChangesCustomXmlContentPart(this, old, next));
    }
    History.Add(new CChangesCustomXmlContentEnd(this));
    this.m_aBinaryData = after;
    this.isEdited = true;
    this.addContentByXMLString(after);
  }

  override Write_ToBinary2(writer: CMemory): void {
    super.Write_ToBinary2(writer);
    writer.WriteString2(this.itemId);
    this.schemaRefs.Write_ToBinary2(writer);
  }

  override Read_FromBinary2(reader: FT_Stream2): void {
    super.Read_FromBinary2(reader);
    this.itemId = reader.GetString2();
    this.schemaRefs.Read_FromBinary2(reader);
    this.Parent = editor?.getCustomXmlManager?.() ?? null;
  }
}
registerObjectClass(historyitem_type_CustomXml, () => new CustomXml());
