// Loading this module fills the namespaces of presentations.

import { Kwe, KweCommonSlide } from '../common/base/namespaces.ts';
import * as api from './api/exports.ts';
import * as slide from './exports.ts';

type Api = typeof api;
type Slides = typeof slide;

declare module '../common/base/namespaces.ts' {
  interface Kwe extends Api {}
  interface KweCommonSlide extends Slides {}
}

Object.assign(Kwe, api);
Object.assign(KweCommonSlide, slide);
