// Loading this module fills the namespaces of presentations.

import { fillNamespace, Kwe, KweCommonSlide } from '../common/base/namespaces.ts';
import * as api from './api/exports.ts';
import * as slide from './exports.ts';

type Api = typeof api;
type Slides = typeof slide;

/**
 * Types only: the calls below fill the same two namespaces at run time, so both places must pair
 * each with the same module.
 */
declare module '../common/base/namespaces.ts' {
  interface Kwe extends Api {}
  interface KweCommonSlide extends Slides {}
}

fillNamespace(Kwe, api);
fillNamespace(KweCommonSlide, slide);
