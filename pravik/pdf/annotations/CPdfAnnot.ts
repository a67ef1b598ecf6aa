import {
  historyitem_PdfAnnot_Rect,
  historyitem_PdfAnnot_RectangleDiff,
  historyitem_PdfAnnot_Vertices,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_Pdf_Annot } from '../../common/base/codes/objectTypes.ts';
import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import { History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { CBaseFormatObject } from '../../common/format/base/CBaseObject.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { FigureKind, PdfShapeNote } from '../library/types.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import { CChangesPDFAnnotRC, type RichSpan } from './CChangesPDFAnnotRC.ts';

type Numbers = readonly number[];

const numberList: FieldKind<Numbers> = {
  copy: (list) => list,
  isEqual: (one, other) => one.length === other.length && one.every((value, index) => value === other[index]),
  write(writer, list) {
    writer.WriteLong(list.length);
    for (const value of list) writer.WriteDouble(value);
  },
  read: (reader) => Array.from({ length: reader.GetLong() }, () => reader.GetDouble()),
};

const noLayout = { noLayout: true };
const CChangesPDFAnnotRect = propertyChange(
  historyitem_PdfAnnot_Rect,
  numberList,
  (annot: CPdfAnnot, rect) => annot.take({ _rect: rect ?? [] }),
  noLayout,
);
const CChangesPDFAnnotRectangleDiff = propertyChange(
  historyitem_PdfAnnot_RectangleDiff,
  numberList,
  (annot: CPdfAnnot, difference) => annot.take({ _rectDiff: difference ?? [] }),
  noLayout,
);
const CChangesPDFAnnotVertices = propertyChange(
  historyitem_PdfAnnot_Vertices,
  numberList,
  (annot: CPdfAnnot, vertices) => annot.take({ vertices: vertices ?? [] }),
  noLayout,
);

/** So many make an ellipse round to the eye. */
const pointsOfEllipse = 48;

/** So often as large as its line is an arrow at the end of that, at most. */
const endRoom = 9;

/** Left, top, right, bottom in millimetres. */
export interface AnnotBounds {
  l: number;
  t: number;
  r: number;
  b: number;
}

/** Figures without ends: their last point leads to the first. */
const closedKinds: readonly (FigureKind | undefined)[] = ['circle', 'square', 'polygon'];

type Line = { x: number; y: number }[];

/** A figure that somebody has drawn onto a page as a note, or a text beside it. Its places count in points. */
export class CPdfAnnot extends CBaseFormatObject {
  record: PdfShapeNote | null = null;
  source: PdfSource | null = null;
  document: CPDFDoc | null = null;
  _rect: Numbers = [0, 0, 0, 0];
  _rectDiff: Numbers = [0, 0, 0, 0];
  vertices: Numbers = [];
  richContents: readonly RichSpan[] | undefined;
  bounds: AnnotBounds = { l: 0, t: 0, r: 0, b: 0 };
  private figure: AnnotBounds = { l: 0, t: 0, r: 0, b: 0 };
  isChanged = false;

  override getObjectType(): number {
    return historyitem_type_Pdf_Annot;
  }

  read(record: PdfShapeNote, source: PdfSource, document: CPDFDoc): void {
    Object.assign(this, { record, source, document });
    this._rect = record.rect;
    this._rectDiff = record.difference;
    this.vertices = record.vertices;
    this.Recalculate(true);
  }

  IsAnnot(): boolean {
    return true;
  }
  GetDocument(): CPDFDoc | null {
    return this.document;
  }
  GetBorderWidth(): number {
    return this.record?.borderWidth ?? 1;
  }
  GetRect(): Numbers {
    return this._rect;
  }
  GetRectangleDiff(): Numbers {
    return this._rectDiff;
  }
  GetVertices(): Numbers {
    return this.vertices;
  }

  SetRect(rect: Numbers): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFAnnotRect(this, this._rect, [...rect]));
    this.take({ _rect: [...rect] });
  }
  SetRectangleDiff(difference: Numbers): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFAnnotRectangleDiff(this, this._rectDiff, [...difference]));
    this.take({ _rectDiff: [...difference] });
  }
  /** x and y of each point, one after the other. The rectangle follows. */
  SetVertices(vertices: Numbers): void {
    this.putVertices([...vertices]);
    const xs = vertices.filter((_, index) => index % 2 === 0);
    const ys = vertices.filter((_, index) => index % 2 === 1);
    const line = this.GetBorderWidth();
    this.SetRect([Math.min(...xs) - line, Math.min(...ys) - line, Math.max(...xs) + line, Math.max(...ys) + line]);
  }
  private putVertices(vertices: Numbers): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFAnnotVertices(this, this.vertices, vertices));
    this.take({ vertices });
  }
  /** Takes the whole figure to another place. */
  Move(dx: number, dy: number): void {
    const moved = (places: Numbers): Numbers => places.map((place, index) => place + (index % 2 ? dy : dx));
    if (this.vertices.length) this.putVertices(moved(this.vertices));
    this.SetRect(moved(this._rect));
  }

  /** The figure itself: of a text, the box without the line that leads from it. */
  GetTextBoxRect(): Numbers {
    const [left = 0, top = 0, right = 0, bottom = 0] = this._rect;
    const [dl = 0, dt = 0, dr = 0, db = 0] = this._rectDiff;
    return [left + dl, top + dt, right - dr, bottom - db];
  }
  /** That line, from its far end to the text; often, it has a knee. */
  GetCallout(): Numbers | null {
    return this.record?.kind === 'freeText' && this.vertices.length >= 4 ? this.vertices : null;
  }
  /** The text stays where it is, and the rectangle has room for the figure at the end of the line, too. */
  SetCallout(callout: Numbers): void {
    const box = this.GetTextBoxRect();
    const room = endRoom * this.GetBorderWidth();
    const reach = [0, 1].map((axis) => callout.filter((_, index) => index % 2 === axis));
    const rect = box.map((side, at) => {
      const places = reach[at % 2]!;
      return at < 2
        ? Math.min(side, ...places.map((place) => place - room))
        : Math.max(side, ...places.map((place) => place + room));
    });
    this.putVertices([...callout]);
    this.SetRectangleDiff(box.map((side, at) => Math.abs(side - rect[at]!)));
    this.SetRect(rect);
  }
  SetRichContents(spans: readonly RichSpan[] | undefined): void {
    if (History.CanAddChanges()) History.Add(new CChangesPDFAnnotRC(this, this.richContents, spans));
    this.takeRichContents(spans);
  }
  takeRichContents(spans: readonly RichSpan[] | undefined): void {
    this.richContents = spans;
  }

  take(values: Partial<Pick<CPdfAnnot, '_rect' | '_rectDiff' | 'vertices'>>): void {
    Object.assign(this, values);
    this.Recalculate();
    this.isChanged = true;
    if (History.Is_On?.() !== false) this.document?.showAnnot(this);
  }

  // What is drawn

  recalcGeometry(): void {
    const [l, t, r, b] = this.GetTextBoxRect().map((value) => value * g_dKoef_pt_to_mm);
    this.figure = { l: l!, t: t!, r: r!, b: b! };
  }
  /** The line is drawn half inside and half outside the figure. */
  recalcBounds(): void {
    const half = (this.GetBorderWidth() * g_dKoef_pt_to_mm) / 2;
    const { l, t, r, b } = this.figure;
    this.bounds = { l: l - half, t: t - half, r: r + half, b: b + half };
  }
  Recalculate(_isFull = false): void {
    this.recalcGeometry();
    this.recalcBounds();
  }
  /** The figure without its line. */
  getRectBounds(): AnnotBounds {
    return this.figure;
  }

  /** What is drawn, from point to point, in millimetres. */
  getLines(): Line[] {
    const { vertices, record } = this;
    const { kind, strokes = [] } = record ?? {};
    const points: Line = Array.from({ length: vertices.length / 2 }, (_, at) => ({
      x: vertices[2 * at]! * g_dKoef_pt_to_mm,
      y: vertices[2 * at + 1]! * g_dKoef_pt_to_mm,
    }));
    const lines = kind === 'polygon' ? [points] : strokes.map((length) => points.splice(0, length / 2));
    if (kind === 'circle') lines.push(this.getEllipse());
    if (kind === 'square' || kind === 'freeText') lines.push(this.getBox());
    return closedKinds.includes(kind) ? lines.map((line) => [...line, ...line.slice(0, 1)]) : lines;
  }
  private getEllipse(): Line {
    const { l, t, r, b } = this.figure;
    return Array.from({ length: pointsOfEllipse }, (_, index) => {
      const angle = (index * 2 * Math.PI) / pointsOfEllipse;
      return { x: (l + r + (r - l) * Math.cos(angle)) / 2, y: (t + b + (b - t) * Math.sin(angle)) / 2 };
    });
  }
  private getBox(): Line {
    const { l, t, r, b } = this.figure;
    return [
      { x: l, y: t },
      { x: r, y: t },
      { x: r, y: b },
      { x: l, y: b },
    ];
  }
  /** A text is taken anywhere: people select only what the page itself says. */
  get isFilled(): boolean {
    return this.record?.kind === 'freeText';
  }

  write(memory: CMemory): void {
    memory.WriteByte(PdfCommandType.setNote);
    memory.WriteLong(this.record!.index);
    for (const list of [this._rect, this._rectDiff, this.vertices]) numberList.write(memory, list);
  }
}
registerObjectClass(historyitem_type_Pdf_Annot, () => new CPdfAnnot());
