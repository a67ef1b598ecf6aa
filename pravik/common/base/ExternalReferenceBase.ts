import type { PortalData } from '../charts/model/spaceRecords.ts';
import { numbered } from './codes/binary/numbered.ts';
import { readableAddress } from './readableAddress.ts';

/** How a link names its source. */
export const c_oKweExternalReferenceType = numbered('link', 'path', 'referenceData');

/** What a host says of the source of a link. */
export interface SourceOfHost {
  readonly path?: string;
  /** The place of the open document, from which the path may lead on. */
  readonly filePath?: string;
  readonly referenceData?: PortalData;
}

const isWebAddress = (address: string): boolean => /^(?:https?|ftp):/i.test(address);

/** A link to another workbook: that of a formula or a chart. */
export abstract class ExternalReferenceBase {
  /** The address of the source, as files have it. */
  Id: string | null = null;
  /** The source among the documents of a portal. */
  referenceData: PortalData | null = null;

  setId(id: string): void {
    this.Id = id;
  }

  setReferenceData(fileKey: string, instanceId: string): void {
    this.referenceData = { fileKey, instanceId };
  }

  /** The source is on the web, not among files. */
  isExternalLink(): boolean {
    return this.Id !== null && isWebAddress(this.Id);
  }

  /** Its cells can be read again. */
  get isWorkbook(): boolean {
    return true;
  }
  /** As people read it. */
  get source(): string {
    return readableAddress(this.Id ?? '');
  }

  isSameData(data: PortalData | null | undefined): boolean {
    const own = this.referenceData;
    return !!own && !!data && own.fileKey === data.fileKey && own.instanceId === data.instanceId;
  }

  getKweLink(): kwe_CExternalReference {
    const { path, link, referenceData: data } = c_oKweExternalReferenceType;
    if (this.referenceData) return new kwe_CExternalReference(data, this.referenceData, this);
    return new kwe_CExternalReference(this.isExternalLink() ? link : path, this.Id ?? '', this);
  }

  initFromObj({ path, filePath, referenceData }: SourceOfHost): void {
    if (path !== undefined && path !== this.Id) this.setId(this._checkAndCorrectPath(path, filePath));
    if (referenceData && !this.isSameData(referenceData))
      this.setReferenceData(referenceData.fileKey, referenceData.instanceId);
  }

  /** Takes another source. Browsers tell the name of a file alone: that is looked for beside the document. */
  setSource(source: SourceOfHost): void {
    if (source.path && !/[\\/]/.test(source.path)) this.setId(addressOf(source.path));
    else this.initFromObj(source);
  }

  /** An address as files have it. */
  _checkAndCorrectPath(path: string, absolutePath?: string): string {
    if (!path || path.startsWith('../', 1)) {
      if (!absolutePath) return path;
      const start = absolutePath.indexOf('\\');
      return absolutePath.slice(Math.max(start, 0)).replaceAll('\\', '/');
    }
    if (isWebAddress(path)) return path;
    if (path.includes(':/') && !path.includes('file:///')) return `file:///${path.replaceAll('/', '\\')}`;
    return path.includes('file:///') ? path : `file:///${path}`;
  }
}

/** A link as the interface sees it. */
export class kwe_CExternalReference {
  constructor(
    readonly type: number,
    readonly data: string | PortalData,
    readonly externalReference: ExternalReferenceBase,
  ) {}

  kwe_getType(): number {
    return this.type;
  }
  kwe_getData(): string | PortalData {
    return this.data;
  }
  kwe_getId(): string {
    return this.externalReference.Id ?? '';
  }
  kwe_getPath(): string {
    return this.kwe_isExternalLink() ? '' : this.kwe_getId();
  }
  kwe_getLink(): string {
    return this.kwe_isExternalLink() ? this.kwe_getId() : '';
  }
  kwe_isExternalLink(): boolean {
    return this.externalReference.isExternalLink();
  }
  kwe_canUpdate(): boolean {
    return this.externalReference.isWorkbook;
  }
  kwe_getSource(): string {
    return this.externalReference.source;
  }
}

/** The other way round. */
export const addressOf = (path: string): string => path.replaceAll('%', '%25').replaceAll(' ', '%20');
