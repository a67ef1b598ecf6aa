import type { CCalculatedFrame } from '../../properties/paragraph/CCalculatedFrame.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CTableRow } from '../../table/CTableRow.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import { CDocumentBounds } from './CDocumentBounds.ts';
import { IdlePages } from './IdlePages.ts';

/** One column of text on a page. */
export class DocumentPageColumn {
  Bounds = new CDocumentBounds(0, 0, 0, 0);
  Pos = 0;
  EndPos = -1;
  /** The column begins with what did not fit into the one before. */
  isContinued = false;
  SpaceBefore = 0;

  constructor(
    public X = 0,
    public Y = 0,
    public XLimit = 0,
    public YLimit = 0,
  ) {}

  get Empty(): boolean {
    return this.Pos > this.EndPos;
  }

  /** Other elements have come or gone before those of the column. */
  move(count: number): void {
    if (this.Empty) return;
    this.Pos += count;
    this.EndPos += count;
  }

  Copy(): DocumentPageColumn {
    const copy = Object.assign(new DocumentPageColumn(), this);
    copy.Bounds = this.Bounds.Copy();
    return copy;
  }

  Shift(dx: number, dy: number): void {
    this.X += dx;
    this.XLimit += dx;
    this.Y += dy;
    this.YLimit += dy;
    this.Bounds.Shift(dx, dy);
  }
}

/** The part of a page that belongs to one section. */
export class DocumentPageSection {
  Columns: DocumentPageColumn[] = [];

  constructor(
    readonly Index: number,
    readonly SectPr: SectPr,
    public Y = 0,
    public YLimit = 0,
  ) {}

  get Pos(): number {
    return this.Columns[0]?.Pos ?? 0;
  }
  get EndPos(): number {
    return this.Columns.reduce((end, column) => Math.max(end, column.EndPos), -1);
  }

  GetIndex(): number {
    return this.Index;
  }

  Copy(): DocumentPageSection {
    const copy = new DocumentPageSection(this.Index, this.SectPr, this.Y, this.YLimit);
    copy.Columns = this.Columns.map((column) => column.Copy());
    return copy;
  }
}

/** A laid-out page of a document, or of the text in a cell, a header or a shape. */
export class DocumentPage {
  Width = 0;
  Height = 0;
  /** The number that the page shows, and that of its section's first page. */
  Number = 1;
  FirstNumber = 1;
  Margins = { Left: 0, Right: 0, Top: 0, Bottom: 0 };
  Bounds = new CDocumentBounds(0, 0, 0, 0);
  Pos = 0;
  EndPos = 0;
  X = 0;
  Y = 0;
  XLimit = 0;
  YLimit = 0;
  OriginX = 0;
  OriginY = 0;
  OriginXLimit = 0;
  OriginYLimit = 0;
  /** The element at `EndPos`, which knows where it stands now. */
  LastElement: CDocumentContentElementBase | null = null;
  SectPr: SectPr | null = null;
  /** What the pages before it had come to. */
  IdleBefore = new IdlePages();
  /** Rows that had no room here, and with which others went on that keep with them. */
  RowsAhead: CTableRow[] = [];
  /** How often earlier columns were laid out again for drawings of later text. */
  Returns = 0;
  Sections: DocumentPageSection[] = [];
  EndSectionParas: object[] = [];
  ResetStartElement = false;
  NextPageNewElement = false;
  NextPageNewSection = false;
  Frames: { StartIndex: number; CalculatedFrame: CCalculatedFrame }[] = [];
  FlowTables: object[] = [];

  move(count: number): void {
    if (count === 0) return;
    this.Pos += count;
    this.EndPos += count;
    for (const { Columns } of this.Sections) for (const column of Columns) column.move(count);
  }

  GetFirstSectPr(): SectPr | null {
    return this.Sections[0]?.SectPr ?? this.SectPr;
  }

  GetSection(index: number): DocumentPageSection | undefined {
    return this.Sections[index];
  }

  GetSectionIndexByAbsoluteIndex(index: number): number {
    return Math.max(
      0,
      this.Sections.findIndex((section) => section.Index === index),
    );
  }

  Shift(dx: number, dy: number): void {
    this.X += dx;
    this.XLimit += dx;
    this.Y += dy;
    this.YLimit += dy;
    this.Bounds.Shift(dx, dy);
  }

  Copy(): DocumentPage {
    const copy = new DocumentPage();
    const { Width, Height, Pos, EndPos, X, Y, XLimit, YLimit } = this;
    Object.assign(copy, { Width, Height, Pos, EndPos, X, Y, XLimit, YLimit });
    copy.Margins = { ...this.Margins };
    copy.Bounds = this.Bounds.Copy();
    copy.Sections = this.Sections.map((section) => section.Copy());
    return copy;
  }

  /** Clips what is drawn to the frame that begins with an element; true when the renderer's state must be restored. */
  CheckFrameClipStart(
    index: number,
    graphics: { SaveGrState(): void; AddClipRect(x: number, y: number, w: number, h: number): void },
    view: { GetMMPerDot(dots: number): number },
  ): boolean {
    const frame = this.Frames.find(({ StartIndex }) => StartIndex === index)?.CalculatedFrame;
    if (!frame) return false;
    const edge = view.GetMMPerDot(1);
    graphics.SaveGrState();
    graphics.AddClipRect(frame.L2 - edge, frame.T2 - edge, frame.W2 + 2 * edge, frame.H2 + 2 * edge);
    return true;
  }
}
