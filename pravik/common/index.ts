// Loading this module fills the namespaces of what all editors share.

import * as historyDescriptions from './base/codes/historyDescriptions.ts';
import * as historyItems from './base/codes/historyItems.ts';
import * as objectTypes from './base/codes/objectTypes.ts';
import { kwe_CHandlersList } from './base/kwe_CHandlersList.ts';
import { Kwe, KweCommon, KweCommonExcel, KweDFH, KweFonts, KweFormat } from './base/namespaces.ts';
import * as common from './exports.ts';
import * as fonts from './fonts/exports.ts';
import * as format from './format/exports.ts';
import * as numbers from './numbers/interface.ts';
import * as shapes from './shapes/exports.ts';

type Common = typeof common;
type Fonts = typeof fonts;
type Format = typeof format;
type Numbers = typeof numbers;
type Shapes = typeof shapes;
type Descriptions = typeof historyDescriptions;
type Items = typeof historyItems;
type ObjectTypes = typeof objectTypes;

declare module './base/namespaces.ts' {
  interface KweCommon extends Common {}
  interface KweFonts extends Fonts {}
  interface KweFormat extends Format, Shapes {}
  interface Kwe extends Numbers {}
  interface KweDFH extends Descriptions, Items, ObjectTypes {}
  interface KweCommonExcel {
    kwe_CHandlersList: typeof kwe_CHandlersList;
  }
}

Object.assign(KweCommon, common);
Object.assign(KweFonts, fonts);
Object.assign(KweFormat, format, shapes);
Object.assign(Kwe, numbers);
Object.assign(KweDFH, historyDescriptions, historyItems, objectTypes);
Object.assign(KweCommonExcel, { kwe_CHandlersList });
