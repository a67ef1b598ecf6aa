import { SmartArtChild } from '../base/codes/diagramBinary.ts';
import { historyitem_type_SmartArt } from '../base/codes/objectTypes.ts';
import { GraphicFrameChild } from '../base/codes/presentationBinary.ts';
import { registerObjectClass } from '../base/ids/objectClasses.ts';
import { FileStream } from '../base/memory/FT_Stream2.ts';
import { keptOf } from '../base/records/keptItems.ts';
import { ExecuteNoHistory } from '../history/ExecuteNoHistory.ts';
import { BinaryPPTYLoader } from '../shapes/binary/BinaryPPTYLoader.ts';
import { CKeptFrame } from '../shapes/binary/CKeptFrame.ts';
import { keptChild, type RecordForm, readChildRecords } from '../shapes/binary/DrawingRecord.ts';
import { keptFrame, registerFrameKind } from '../shapes/binary/objectRecords.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import type { CCopyObjectProperties } from '../shapes/objects/types.ts';
import { makeShapes, textMeasure } from './layout/makeShapes.ts';
import { SmartArtAlgorithm } from './layout/SmartArtAlgorithm.ts';
import { type ColorsDef, colorsDef } from './model/ColorsDef.ts';
import { type DataModel, diagramData } from './model/DataModel.ts';
import { type LayoutDef, layoutDef } from './model/LayoutDef.ts';
import { type StyleDef, styleDef } from './model/StyleDef.ts';

/** What a diagram is made of: what it shows, and the definitions by which that becomes shapes. */
export interface DiagramParts {
  dataModel: DataModel | null;
  colorsDef: ColorsDef | null;
  layoutDef: LayoutDef | null;
  styleDef: StyleDef | null;
}
const forms: Readonly<Record<number, readonly [keyof DiagramParts, RecordForm<object>]>> = {
  [SmartArtChild.Data]: ['dataModel', diagramData],
  [SmartArtChild.Colors]: ['colorsDef', colorsDef],
  [SmartArtChild.Layout]: ['layoutDef', layoutDef],
  [SmartArtChild.Style]: ['styleDef', styleDef],
} as never;

/** A diagram. Files hold the shapes that it had when it was saved; where they don't, it is laid out from its data. */
export class SmartArt extends CKeptFrame {
  private definitions: DiagramParts | null = null;
  private isGenerated = false;

  override getObjectType(): number {
    return historyitem_type_SmartArt;
  }

  override copy(options?: CCopyObjectProperties): SmartArt {
    const copy = new SmartArt();
    this.copy2(copy, options);
    return copy;
  }

  /** Its parts are read when something first needs them: most diagrams are only looked at. */
  getParts(): DiagramParts {
    this.definitions ??= ExecuteNoHistory(() => this.readParts(), this, []);
    return this.definitions;
  }

  private readParts(): DiagramParts {
    const parts: DiagramParts = { dataModel: null, colorsDef: null, layoutDef: null, styleDef: null };
    const record = keptOf(this).find(({ item }) => item === keptChild(GraphicFrameChild.SmartArt));
    if (!record) return parts;
    const reader = new BinaryPPTYLoader();
    reader.stream = new FileStream(record.bytes);
    readChildRecords(reader, reader.stream.size, (type) => {
      const [name, form] = forms[type] ?? [];
      if (name) Object.assign(parts, { [name]: form!.read(reader) });
      return name !== undefined;
    });
    return parts;
  }

  override recalculate(): void {
    if (!this.isGenerated && !this.spTree.length) this.generateDrawingPart();
    super.recalculate();
  }

  /** Lays the diagram out. The shapes that it has stay where it can't be done. */
  generateDrawingPart(): void {
    this.isGenerated = true;
    ExecuteNoHistory(() => this.generate(), this, []);
  }

  private generate(): void {
    const { dataModel, layoutDef: layout, colorsDef: colors, styleDef: style } = this.getParts();
    const { extX, extY } = this.spPr?.xfrm ?? {};
    if (!dataModel || !layout || !extX || !extY) return;
    const driver = new SmartArtAlgorithm(dataModel, layout);
    const adopt = (shape: CShape): void => {
      shape.setGroup(this);
      shape.parent = this.parent;
    };
    driver.startFromBegin(extX, extY, textMeasure(adopt));
    const look = { colors, style, context: this.getColorContext() };
    const { shapes } = makeShapes(driver.getShadowShapes(), look, adopt, driver.fontSize);
    if (!shapes.length) return;
    this.spTree = shapes;
    this.handleUpdateSpTree();
  }
}

registerObjectClass(historyitem_type_SmartArt, () => new SmartArt());
registerFrameKind({
  child: GraphicFrameChild.SmartArt,
  objectType: historyitem_type_SmartArt,
  form: keptFrame(() => new SmartArt()),
});
