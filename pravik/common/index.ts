// Loading this module fills the namespaces of what all editors share.

import * as historyDescriptions from './base/codes/historyDescriptions.ts';
import * as historyItems from './base/codes/historyItems.ts';
import * as objectTypes from './base/codes/objectTypes.ts';
import { kwe_CHandlersList } from './base/kwe_CHandlersList.ts';
import { KweCommon, KweCommonExcel, KweDFH, KweFormat } from './base/namespaces.ts';
import * as common from './exports.ts';
import * as format from './format/exports.ts';

type Common = typeof common;
type Format = typeof format;
type Descriptions = typeof historyDescriptions;
type Items = typeof historyItems;
type ObjectTypes = typeof objectTypes;

declare module './base/namespaces.ts' {
  interface KweCommon extends Common {}
  interface KweFormat extends Format {}
  interface KweDFH extends Descriptions, Items, ObjectTypes {}
  interface KweCommonExcel {
    kwe_CHandlersList: typeof kwe_CHandlersList;
  }
}

Object.assign(KweCommon, common);
Object.assign(KweFormat, format);
Object.assign(KweDFH, historyDescriptions, historyItems, objectTypes);
Object.assign(KweCommonExcel, { kwe_CHandlersList });
