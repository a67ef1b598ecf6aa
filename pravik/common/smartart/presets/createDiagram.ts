/*
 * Turns the name of a preset into a diagram with four parts: data, layout, colours and style. The
 * name is looked up in the presets, whose layout function builds the node tree and whose numbers
 * say how many empty items the data start with. The object gets its frame and properties before
 * the parts are filled in. An unknown name gives null before any object is made.
 */
import { PointType } from '../../base/codes/binary/diagramBinary.ts';
import { historyitem_type_SmartArt } from '../../base/codes/objectTypes.ts';
import type { SmartArtName } from '../../base/codes/smartArtTypes.ts';
import { newGuid } from '../../base/ids/newGuid.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import { CxnLst, DataModel, Point, PrSet, PtLst } from '../model/DataModel.ts';
import { DiagramItems } from '../model/items.ts';
import { LayoutDef, ownLayouts } from '../model/LayoutDef.ts';
import { SmartArt } from '../SmartArt.ts';
import { type Preset, presets } from './layouts.ts';
import { newColors, newStyle } from './look.ts';

/**
 * Looks at own keys, so an inherited name such as "toString" isn't taken for a preset.
 */
const isKnown = (name: string): name is SmartArtName => Object.hasOwn(presets, name);

/** The definition of a layout that people choose. */
export function layoutNamed(name: string): LayoutDef | null {
  if (!isKnown(name)) return null;
  const layout = new LayoutDef();
  layout.setUniqueId(ownLayouts + name);
  layout.setLayoutNode((presets[name] as Preset).layout());
  return layout;
}

/** Data with items that nobody has written yet. */
function newData(name: string, { items: count, below = 0, isOneTree }: Preset): DataModel {
  const model = new DataModel();
  const main = new Point();
  const prSet = new PrSet();
  model.setPtLst(new PtLst());
  model.setCxnLst(new CxnLst());
  main.setModelId(newGuid());
  main.setType(PointType.doc);
  // The same prefix and name as the unique id in layoutNamed, so the data point to their
  // definition; change both together.
  prSet.setLoTypeId(ownLayouts + name);
  prSet.setQsTypeId('diagram/style/simple');
  prSet.setCsTypeId('diagram/colors/accent1');
  prSet.setPhldr(true);
  main.setPrSet(prSet);
  model.ptLst!.addToLst(0, main);
  const items = new DiagramItems(model);
  for (let index = 0; index < count; index++) {
    const item = items.add(items.rootId, index);
    // With 3 items and 2 below, this makes 3 + 6 = 9 items; with isOneTree, the first alone gets
    // them: 3 + 2 = 5.
    for (let inner = 0; inner < below && !(isOneTree && index > 0); inner++) items.add(item, inner);
  }
  return model;
}

export interface DiagramPlace {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** A new diagram of a layout, which people fill; null for a name that nobody knows. */
export function createDiagram(name: string, { x, y, width, height }: DiagramPlace): SmartArt | null {
  const layoutDef = layoutNamed(name);
  // The second test narrows the type of the name for the lookup in presets below; layoutNamed has
  // already refused unknown names.
  if (!layoutDef || !isKnown(name)) return null;
  const diagram = makeObject(historyitem_type_SmartArt, SmartArt);
  const xfrm = new CXfrm();
  xfrm.setOffX(x);
  xfrm.setOffY(y);
  xfrm.setExtX(width);
  xfrm.setExtY(height);
  diagram.checkEmptySpPrAndXfrm(xfrm);
  diagram.setBDeleted(false);
  diagram.setNvGrpSpPr(new UniNvPr());
  diagram.fill({ dataModel: newData(name, presets[name]), layoutDef, colorsDef: newColors(), styleDef: newStyle() });
  return diagram;
}
