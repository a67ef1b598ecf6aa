/*
 * Describes how the settings of a whole workbook are read from framed items and written back. One
 * list pairs each item with the object that holds its fields: some belong to the workbook already,
 * others such as metadata and protection come with a function that makes them. Defined names go
 * their own way: reading gathers them in defNames, while writing asks dependencyFormulas for them.
 */
import {
  c_oSerCalcPrTypes as CalcItem,
  c_oSerDefinedNameTypes as NameItem,
  c_oSerWorkbookPrTypes as PrItem,
  c_oSerWorkbookProtection as ProtectionItem,
  c_oSerWorkbookTypes as T,
  c_oSerWorkbookViewTypes as ViewItem,
} from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { byte, double, flag, ItemList, inner, long, part, text } from '../../word/binary/ItemList.ts';
import { CMetadata } from '../metadata/CMetadata.ts';
import type { OpenDefName } from '../sheet/cells/formulaServices.ts';
import type { CCalcPr } from '../workbook/CCalcPr.ts';
import { CWorkbookProtection, type Workbook, type WorkbookPr } from '../workbook/Workbook.ts';
import { externalReferences } from './externalItems.ts';
import { metadataItems } from './metadataItems.ts';

// What belongs to the workbook as a whole.

const nameItems = new ItemList<OpenDefName>(items, [
  text(NameItem.Name, 'Name'),
  text(NameItem.Ref, 'Ref'),
  long(NameItem.LocalSheetId, 'LocalSheetId'),
  flag(NameItem.Hidden, 'Hidden'),
  text(NameItem.Comment, 'Comment'),
]);

/**
 * The framing is part of the format: settings, view and protection use properties, calculation
 * uses items. Exchanging them would no longer fit the bytes of existing files. The view has no
 * object of its own, so its fields are set on the workbook itself.
 */
export const workbookItems = new ItemList<Workbook>(items, [
  part(
    T.WorkbookPr,
    ({ workbookPr }) => workbookPr,
    new ItemList<WorkbookPr>(properties, [
      flag(PrItem.Date1904, 'Date1904'),
      flag(PrItem.DateCompatibility, 'DateCompatibility'),
      flag(PrItem.HidePivotFieldList, 'HidePivotFieldList'),
      flag(PrItem.ShowPivotChartFilter, 'ShowPivotChartFilter'),
      byte(PrItem.UpdateLinks, 'UpdateLinks'),
      text(PrItem.CodeName, 'CodeName'),
      flag(PrItem.AutoCompressPictures, 'AutoCompressPictures'),
    ]),
  ),
  part(
    T.WorkbookView,
    (workbook) => workbook,
    new ItemList<Workbook>(
      properties,
      [
        long(ViewItem.ActiveTab, 'nActive'),
        flag(ViewItem.ShowVerticalScroll, 'showVerticalScroll'),
        flag(ViewItem.ShowHorizontalScroll, 'showHorizontalScroll'),
      ],
      { within: T.WorkbookView },
    ),
  ),
  part(
    T.CalcPr,
    ({ calcPr }) => calcPr,
    new ItemList<CCalcPr>(items, [
      long(CalcItem.CalcId, 'calcId'),
      byte(CalcItem.CalcMode, 'calcMode'),
      flag(CalcItem.FullCalcOnLoad, 'fullCalcOnLoad'),
      byte(CalcItem.RefMode, 'refMode'),
      flag(CalcItem.Iterate, 'iterate'),
      long(CalcItem.IterateCount, 'iterateCount'),
      double(CalcItem.IterateDelta, 'iterateDelta'),
      flag(CalcItem.FullPrecision, 'fullPrecision'),
      flag(CalcItem.CalcCompleted, 'calcCompleted'),
      flag(CalcItem.CalcOnSave, 'calcOnSave'),
      flag(CalcItem.ConcurrentCalc, 'concurrentCalc'),
      long(CalcItem.ConcurrentManualCount, 'concurrentManualCount'),
      flag(CalcItem.ForceFullCalc, 'forceFullCalc'),
    ]),
  ),
  externalReferences,
  inner<Workbook, CMetadata>(T.Metadata, 'metadata', metadataItems, () => new CMetadata()),
  inner<Workbook, CWorkbookProtection>(
    T.WorkbookProtection,
    'workbookProtection',
    new ItemList<CWorkbookProtection>(properties, [
      flag(ProtectionItem.LockStructure, 'lockStructure'),
      flag(ProtectionItem.LockWindows, 'lockWindows'),
      flag(ProtectionItem.LockRevision, 'lockRevision'),
      text(ProtectionItem.WorkbookPassword, 'workbookPassword'),
      byte(ProtectionItem.WorkbookAlgorithmName, 'workbookAlgorithmName'),
      text(ProtectionItem.WorkbookHashValue, 'workbookHashValue'),
      text(ProtectionItem.WorkbookSaltValue, 'workbookSaltValue'),
      long(ProtectionItem.WorkbookSpinCount, 'workbookSpinCount'),
    ]),
    () => new CWorkbookProtection(),
  ),
  {
    items: [T.DefinedNames],
    read(input, { defNames }, _item, length) {
      items.read(input.stream, length, (_name, size) => {
        // These fields start as null, so that a name without one of them has null there and not
        // undefined. A name that tells no sheet, for example, keeps LocalSheetId null. Comment
        // isn't preset, and may be missing.
        defNames.push(nameItems.read(input, size, { Name: null, Ref: null, LocalSheetId: null, Hidden: null }));
      });
    },
    write(out, framing, { dependencyFormulas }) {
      // The names come from what the formulas know, not from defNames, which this method doesn't
      // look at.
      const names = dependencyFormulas.saveDefName();
      // Without names there is no list at all, not an empty one.
      if (names.length === 0) return;
      // The list itself takes the framing that is handed in; the names in it are framed by items,
      // as the method above reads them.
      const list = framing.open(out.memory, T.DefinedNames);
      for (const name of names) {
        // Each name is closed before the next one opens, and the list only after the last, as the
        // frames lie in each other.
        const mark = items.open(out.memory, T.DefinedName);
        nameItems.write(out, name);
        closeItem(out.memory, mark);
      }
      closeItem(out.memory, list);
    },
  },
]);
