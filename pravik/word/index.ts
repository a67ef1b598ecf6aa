// Loading this module fills the namespaces of the word-processing model.

import * as numberingFormats from '../common/base/codes/numberingFormats.ts';
import * as textFormatting from '../common/base/codes/textFormatting.ts';
import { fillNamespace, Kwe, KweCommon, KweCommonWord, KweFormat, KweWord } from '../common/base/namespaces.ts';
import * as api from './api/exports.ts';
import { CGraphicObjects } from './drawing/CGraphicObjects.ts';
import * as word from './exports.ts';
import { AutoHyphenationSettings } from './interface/AutoHyphenationSettings.ts';
import './math/index.ts';
import { CTableLook } from '../common/formatting/table/CTableLook.ts';
import { IntToNumberFormat } from './numbering/formats/IntToNumberFormat.ts';
import * as sections from './sections/interfaceExports.ts';

/**
 * An interface can extend a named type but not a bare `typeof` expression, so each module's type
 * gets a name here for the `extends` clauses below.
 */
type Word = typeof word;
type Api = typeof api;
type TextFormatting = typeof textFormatting;
type NumberingFormats = typeof numberingFormats;
type Sections = typeof sections;

/**
 * These declarations change types only; the calls below put the values in place at run time. A
 * single name for `KweCommon` or `KweFormat` has to be added in both places, while a new export of
 * a whole module reaches its interface through `typeof` by itself.
 */
declare module '../common/base/namespaces.ts' {
  interface KweCommon {
    IntToNumberFormat: typeof IntToNumberFormat;
    CTableLook: typeof CTableLook;
    AutoHyphenationSettings: typeof AutoHyphenationSettings;
  }
  interface KweFormat {
    CGraphicObjects: typeof CGraphicObjects;
  }
  interface KweWord extends Word {}
  interface KweCommonWord extends Word {}
  interface Kwe extends Api, TextFormatting, NumberingFormats, Sections {}
}

// Pages and plug-ins know the model under both names.
fillNamespace(KweWord, word);
fillNamespace(KweCommonWord, word);
Object.assign(KweFormat, { CGraphicObjects });
// Four modules share this one namespace. If two of them exported the same name with different
// types, the `extends` list of `Kwe` above would no longer compile.
fillNamespace(Kwe, api, textFormatting, numberingFormats, sections);
// Every program writes numbers so, and has tables, not only the text editor.
Object.assign(KweCommon, { IntToNumberFormat, CTableLook, AutoHyphenationSettings });
