// Loading this module fills the namespaces of what all editors share.

import * as historyDescriptions from './base/codes/historyDescriptions.ts';
import * as historyItems from './base/codes/historyItems.ts';
import * as objectTypes from './base/codes/objectTypes.ts';
import * as globals from './base/globals.ts';
import { kwe_CHandlersList } from './base/kwe_CHandlersList.ts';
import { fillNamespace, Kwe, KweCommon, KweCommonExcel, KweDFH, KweFonts, KweFormat } from './base/namespaces.ts';
import * as charts from './charts/exports.ts';
import { kwe_CChartBinary } from './charts/kwe_CChartBinary.ts';
import * as common from './exports.ts';
import * as fonts from './fonts/exports.ts';
import * as format from './format/exports.ts';
import * as formatInterface from './format/interface.ts';
import * as changes from './history/exports.ts';
import * as numbers from './numbers/interface.ts';
import * as shapes from './shapes/exports.ts';
import * as shapeImages from './shapes/objects/ShapeToImageConverter.ts';
import * as smartart from './smartart/exports.ts';

/**
 * An interface can extend a named type but not a `typeof` expression, so the modules get names
 * here.
 */
type Common = typeof common;
type Charts = typeof charts;
type Diagrams = typeof smartart;
/** What an editor sets anew for each document. */
type Live = Pick<typeof globals, 'CollaborativeEditing' | 'g_oIdCounter' | 'g_oTableId' | 'History'>;
type Fonts = typeof fonts;
type Format = typeof format;
type FormatInterface = typeof formatInterface;
type Numbers = typeof numbers;
type Shapes = typeof shapes;
type Descriptions = typeof historyDescriptions;
type Changes = typeof changes;
type Items = typeof historyItems;
type ObjectTypes = typeof objectTypes;

/**
 * These interfaces merge with those of the same names in the other module. They only tell the
 * compiler what is there; the statements below put the values in, so a new member needs both.
 */
declare module './base/namespaces.ts' {
  interface KweCommon extends Common, Readonly<Live> {
    /** A drawing is being rendered to a picture. */
    readonly IsShapeToImageConverter: boolean;
  }
  interface KweFonts extends Fonts {
    IsCheckSymbols: boolean;
  }
  interface KweFormat extends Format, Shapes, Charts, Diagrams {}
  interface Kwe extends Numbers, FormatInterface {
    kwe_CChartBinary: typeof kwe_CChartBinary;
  }
  interface KweDFH extends Descriptions, Items, ObjectTypes, Changes {}
  interface KweCommonExcel {
    kwe_CHandlersList: typeof kwe_CHandlersList;
  }
}

fillNamespace(KweCommon, common);
// These values can be replaced after this module has loaded. A getter reads the binding anew at
// every access, where a plain copy would keep what was there at first. There are no setters, so
// code in strict mode that assigns to one of these names gets a TypeError.
Object.defineProperties(KweCommon, {
  CollaborativeEditing: { get: () => globals.CollaborativeEditing },
  g_oIdCounter: { get: () => globals.g_oIdCounter },
  g_oTableId: { get: () => globals.g_oTableId },
  History: { get: () => globals.History },
  IsShapeToImageConverter: { get: () => shapeImages.IsShapeToImageConverter },
});
fillNamespace(KweFonts, fonts);
// This one can also be written through the namespace. An imported binding cannot be assigned from
// outside its own module, so the setter is a function of that module.
Object.defineProperty(KweFonts, 'IsCheckSymbols', { get: () => globals.IsCheckSymbols, set: globals.setCheckSymbols });
fillNamespace(KweFormat, format, shapes, charts, smartart);
fillNamespace(Kwe, numbers, formatInterface, { kwe_CChartBinary });
fillNamespace(KweDFH, historyDescriptions, historyItems, objectTypes, changes);
Object.assign(KweCommonExcel, { kwe_CHandlersList });
