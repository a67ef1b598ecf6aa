// Loading this module gives the clipboard to the namespace of what all editors share.

import { KweCommon } from '../../common/base/namespaces.ts';
import * as clipboard from './exports.ts';

type Clipboard = typeof clipboard;

declare module '../../common/base/namespaces.ts' {
  interface KweCommon extends Clipboard {}
}

Object.assign(KweCommon, clipboard);
