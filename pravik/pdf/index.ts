// Loading this module fills the namespace of PDF files.

import { fillNamespace, Kwe, KwePDF } from '../common/base/namespaces.ts';
import * as api from './api/exports.ts';
import * as pdf from './exports.ts';

type Api = typeof api;
type Pdf = typeof pdf;

declare module '../common/base/namespaces.ts' {
  interface Kwe extends Api {}
  interface KwePDF extends Pdf {}
}

fillNamespace(Kwe, api);
fillNamespace(KwePDF, pdf);
