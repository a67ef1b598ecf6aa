import type { KeptItems } from '../../common/base/records/keptItems.ts';

// What stands behind the metadata numbers of cells. Strings and the records of queries stay as they came, in `kept`.

/** A kind of metadata, and what becomes of it when cells change. */
export class CMetadataType {
  name: string | null = null;
  minSupportedVersion: number | null = null;
  ghostRow: boolean | null = null;
  ghostCol: boolean | null = null;
  edit: boolean | null = null;
  delete: boolean | null = null;
  copy: boolean | null = null;
  pasteAll: boolean | null = null;
  pasteFormulas: boolean | null = null;
  pasteValues: boolean | null = null;
  pasteFormats: boolean | null = null;
  pasteComments: boolean | null = null;
  pasteDataValidation: boolean | null = null;
  pasteBorders: boolean | null = null;
  pasteColWidths: boolean | null = null;
  pasteNumberFormats: boolean | null = null;
  merge: boolean | null = null;
  splitFirst: boolean | null = null;
  splitAll: boolean | null = null;
  rowColShift: boolean | null = null;
  clearAll: boolean | null = null;
  clearFormats: boolean | null = null;
  clearContents: boolean | null = null;
  clearComments: boolean | null = null;
  assign: boolean | null = null;
  coerce: boolean | null = null;
  cellMeta: boolean | null = null;
  kept?: KeptItems | undefined;

  clone(): CMetadataType {
    return Object.assign(new CMetadataType(), this);
  }

  private static create(name: string, more: Partial<CMetadataType> = {}): CMetadataType {
    const always = {
      ...{ minSupportedVersion: 120_000, copy: true, pasteAll: true, pasteValues: true, merge: true, splitFirst: true },
      ...{ rowColShift: true, clearFormats: true, clearComments: true, assign: true, coerce: true },
    };
    return Object.assign(new CMetadataType(), { name, ...always, ...more });
  }
  /** Formulas whose results fill as many cells as they need. */
  static createXLDAPRType(): CMetadataType {
    return CMetadataType.create('XLDAPR', { cellMeta: true });
  }
  /** Values of several fields. */
  static createXLRICHVALUEType(): CMetadataType {
    return CMetadataType.create('XLRICHVALUE');
  }
}

/** Leads from a cell to a block: the type's place from 1 on, and that of the block among those of the type from 0 on. */
export class CMetadataRecord {
  kept?: KeptItems | undefined;

  constructor(
    public t: number | null = null,
    public v: number | null = null,
  ) {}
}

export class CDynamicArrayProperties {
  /** The formula fills as many cells as it needs. */
  fDynamic: boolean | null = null;
  /** It shows its first value alone. */
  fCollapsed: boolean | null = null;
  kept?: KeptItems | undefined;
}

export class CRichValueBlock {
  constructor(public i = 0) {}
}

export class CMetadataBlockExt {
  dynamicArrayProperties: CDynamicArrayProperties | null = null;
  richValueBlock: CRichValueBlock | null = null;
  kept?: KeptItems | undefined;
}

export class CFutureMetadataBlock {
  constructor(readonly extLst: CMetadataBlockExt[] = []) {}
}

export class CFutureMetadata {
  name: string | null = null;
  futureMetadataBlocks: CFutureMetadataBlock[] = [];
  kept?: KeptItems | undefined;
}

/** The metadata of a workbook. Cells name the records of `cellMetadata` and `valueMetadata` by their places from 1 on. */
export class CMetadata {
  metadataTypes: CMetadataType[] = [];
  cellMetadata: CMetadataRecord[] = [];
  valueMetadata: CMetadataRecord[] = [];
  aFutureMetadata: CFutureMetadata[] = [];
  kept?: KeptItems | undefined;

  /** A copy that keeps its state when records are added to this one. */
  clone(): CMetadata {
    const copy = new CMetadata();
    copy.kept = this.kept;
    copy.metadataTypes = this.metadataTypes.map((type) => type.clone());
    copy.cellMetadata = [...this.cellMetadata];
    copy.valueMetadata = [...this.valueMetadata];
    copy.aFutureMetadata = this.aFutureMetadata.map((one) =>
      Object.assign(new CFutureMetadata(), one, { futureMetadataBlocks: [...one.futureMetadataBlocks] }),
    );
    return copy;
  }

  getMetaDataType(name: string): CMetadataType | undefined {
    return this.metadataTypes.find((type) => type.name === name);
  }

  getOrCreateMetadataType(sType: string): CMetadataType | undefined {
    const known = this.getMetaDataType(sType);
    if (known) return known;
    const created =
      sType === 'XLDAPR'
        ? CMetadataType.createXLDAPRType()
        : sType === 'XLRICHVALUE'
          ? CMetadataType.createXLRICHVALUEType()
          : undefined;
    if (created) this.metadataTypes.push(created);
    return created;
  }

  getFutureMetadataByType(name: string): CFutureMetadata | undefined {
    return this.aFutureMetadata.find((one) => one.name === name);
  }

  getOrCreateFutureMetadata(name: string): CFutureMetadata {
    let future = this.getFutureMetadataByType(name);
    if (!future) {
      future = Object.assign(new CFutureMetadata(), { name });
      this.aFutureMetadata.push(future);
    }
    return future;
  }

  /** Leads to the newest block of a type. Answers the number by which cells name the record. */
  addCellMetadataBlock(type: CMetadataType, { futureMetadataBlocks }: CFutureMetadata): number {
    const place = this.metadataTypes.indexOf(type) + 1;
    return this.cellMetadata.push(new CMetadataRecord(place, futureMetadataBlocks.length - 1));
  }
  addValueMetadataBlock(type: CMetadataType, { futureMetadataBlocks }: CFutureMetadata): number {
    const place = this.metadataTypes.indexOf(type) + 1;
    return this.valueMetadata.push(new CMetadataRecord(place, futureMetadataBlocks.length - 1));
  }

  getDynamicArrayProperties(cmIndex: number | null): CDynamicArrayProperties | null {
    const record = this.cellMetadata[(cmIndex ?? 0) - 1];
    if (record?.t == null || record.v === null || this.metadataTypes[record.t - 1]?.name !== 'XLDAPR') return null;
    const block = this.getFutureMetadataByType('XLDAPR')?.futureMetadataBlocks[record.v];
    return block?.extLst.find((extension) => extension.dynamicArrayProperties)?.dynamicArrayProperties ?? null;
  }

  /** The newest block of a type, and the number by which cells name it, where any record leads there. */
  getLastDynamicArrayPropertiesByType(
    sType: string,
  ): { index: number | null; dynamicArrayProperties: CDynamicArrayProperties } | null {
    const blocks = this.getFutureMetadataByType(sType)?.futureMetadataBlocks ?? [];
    const type = this.metadataTypes.findIndex(({ name }) => name === sType);
    const extension = blocks.at(-1)?.extLst.find(({ dynamicArrayProperties }) => dynamicArrayProperties);
    if (!extension || type < 0) return null;
    const place = this.cellMetadata.findIndex(({ t, v }) => t === type + 1 && v === blocks.length - 1);
    return { index: place < 0 ? null : place + 1, dynamicArrayProperties: extension.dynamicArrayProperties! };
  }

  /** The block of a value of several fields, by the number that its cell has. */
  getRichValueBlock(vmIndex: number): CRichValueBlock | null {
    const place = this.valueMetadata[vmIndex - 1]?.v;
    const block = this.getFutureMetadataByType('XLRICHVALUE')?.futureMetadataBlocks[place ?? -1];
    return block?.extLst[0]?.richValueBlock ?? null;
  }
}
