import { DataViewModel, type ItemAttributes } from '../component/stores.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonModels {
    HistoryVersion: typeof HistoryVersion;
  }
}

export interface HistoryVersionAttributes extends ItemAttributes {
  version: number;
  /** A version and its change sets share it. */
  revision: number;
  /** The change set that is shown; none for the version as a whole. */
  changeid: string | undefined;
  userid: string | undefined;
  username: string;
  usercolor: string;
  created: string | undefined;
  url: string;
  urlDiff: string;
  urlGetTime: string;
  docId: string;
  docIdPrev: string;
  token: string;
  arrColors: string[];
  markedAsVersion: boolean;
  canRestore: boolean;
  serverVersion: number;
  fileType: string;
  documentSha256: string | undefined;
}

/** An earlier state of the document: a version, or one person's changes on the way to it. */
export class HistoryVersion extends DataViewModel {
  override defaults(): Partial<HistoryVersionAttributes> {
    return {
      version: 0,
      revision: 0,
      username: 'Guest',
      usercolor: '#ff0000',
      url: '',
      urlDiff: '',
      urlGetTime: '',
      docId: '',
      docIdPrev: '',
      token: '',
      arrColors: [],
      markedAsVersion: false,
      canRestore: false,
      serverVersion: 0,
      fileType: 'docx',
      ...super.defaults(),
    };
  }
}

Common.Models.HistoryVersion = HistoryVersion;
