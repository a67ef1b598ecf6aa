/*
 * Copies the exported controls onto Common.UI and extends its type to match.
 */
import { Common } from '../core/namespaces.ts';
import * as controls from './exports.ts';

type Controls = typeof controls;
declare module '../core/namespaces.ts' {
  interface CommonUI extends Controls {}
}

Object.assign(Common.UI, controls);
