// Loading this module offers the editor of spreadsheets to pages.

import { fillNamespace, Kwe } from '../../common/base/namespaces.ts';
import * as api from './exports.ts';

type Api = typeof api;
declare module '../../common/base/namespaces.ts' {
  interface Kwe extends Api {}
}

fillNamespace(Kwe, api);
