import { historyitem_type_CustomXmlManager } from '../base/codes/objectTypes.ts';
import { History } from '../base/globals.ts';
import { CBaseObject } from '../format/base/CBaseObject.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import type { DocumentInformation } from '../properties/DocumentInformation.ts';
import { CustomXml } from './CustomXml.ts';
import { CChangesCustomXmlManagerRemove } from './customXmlChanges.ts';
import { type DataPlace, prefixesOf } from './findPlace.ts';
import { findInformation } from './informationData.ts';
import { isSameItem, readStoredData, writeStoredData } from './packageData.ts';

/** Where a control has its data. */
interface Binding {
  readonly prefixMappings?: string | undefined;
  readonly storeItemID?: string | undefined;
  readonly xpath?: string | undefined;
}

/** A control as far as data is concerned. */
export interface BoundControl {
  getDataBinding(): Binding | undefined;
  /** What the data says of what the control holds; null where data cannot say it. */
  getStoredText(): string | null;
}

/** The data that a document carries beside its text. */
export class CustomXmlManager extends CBaseObject {
  /** The parts of the file that hold the data; null until somebody asks for any. */
  private names: Map<CustomXml, string> | null = null;
  private list: CustomXml[] = [];
  private table: Uint8Array | undefined;

  constructor(private readonly information: DocumentInformation | null = null) {
    super();
  }

  override getObjectType(): number {
    return historyitem_type_CustomXmlManager;
  }

  get xml(): CustomXml[] {
    if (!this.names) {
      this.names = new Map();
      ExecuteNoHistory(() => this.readTable(), this, []);
    }
    return this.list;
  }

  getCount(): number {
    return this.xml.length;
  }
  getCustomXml(index: number): CustomXml | null {
    return this.xml[index] ?? null;
  }
  isSupported(): boolean {
    return true;
  }

  // The file

  /** The parts that are kept of a file: the data is among them. */
  readParts(table: Uint8Array | undefined): void {
    this.table = table;
    this.names = null;
    this.list = [];
  }

  private readTable(): void {
    for (const { name, itemId, schemaRefs, text } of readStoredData(this.table)) {
      const part = new CustomXml(this, itemId, schemaRefs, text);
      this.list.push(part);
      this.names!.set(part, name);
    }
  }

  /** The parts with the data as it is now. */
  writeParts(table: Uint8Array): Uint8Array {
    if (!this.names) return table;
    const changed = new Map<string, string>();
    const removed = new Set<string>();
    for (const [part, name] of this.names) {
      if (!this.list.includes(part)) removed.add(name);
      else if (part.isEdited) changed.set(name, part.getText());
    }
    return writeStoredData(table, changed, removed);
  }

  deleteExactXml(itemId: string, namespace: string): boolean {
    const part = this.xml.find((one) => isSameItem(one.itemId, itemId) || one.checkUrl(namespace));
    if (!part) return false;
    const change = new CChangesCustomXmlManagerRemove(this, part.Get_Id(), part);
    History.Add(change);
    change.Redo();
    return true;
  }

  // What controls show

  getContentByDataBinding(binding: Binding, contentLink: object | null = null): DataPlace | null {
    const { storeItemID = '', xpath, prefixMappings } = binding;
    const own = xpath && this.information ? findInformation(this.information, storeItemID.toUpperCase(), xpath) : null;
    if (own) return own;
    for (const part of this.xml) {
      part.oContentLink = contentLink;
      if (!isSameItem(part.itemId, storeItemID)) continue;
      return xpath ? (part.findElementByXPath(xpath, prefixesOf(prefixMappings))[0] ?? null) : null;
    }
    return null;
  }

  setContentByDataBinding(binding: Binding, text: string): void {
    const place = this.getContentByDataBinding(binding);
    if (place && place.getText() !== text) place.setText(text);
  }

  /** Writes what a control holds to the place that it shows. */
  updateDataBinding(control: BoundControl): void {
    const binding = this.isSupported() ? control.getDataBinding() : undefined;
    const text = binding ? control.getStoredText() : null;
    if (binding && text !== null) this.setContentByDataBinding(binding, text);
  }

  GetDataFromContentControl(control: BoundControl): string {
    return this.isSupported() ? (control.getStoredText() ?? '') : '';
  }
}
