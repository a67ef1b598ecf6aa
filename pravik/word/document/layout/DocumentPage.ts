import type { CCalculatedFrame } from '../../../common/formatting/paragraph/CCalculatedFrame.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CTableRow } from '../../table/CTableRow.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import type { ContentFrame } from '../documentServices.ts';
import { CDocumentBounds, shiftRoom } from './CDocumentBounds.ts';
import { IdlePages } from './IdlePages.ts';

const nowhere: ContentFrame = { X: 0, Y: 0, XLimit: 0, YLimit: 0 };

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

  Shift(dx: number, dy: number): void {
    shiftRoom(this, dx, dy);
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
}

const noSections: readonly DocumentPageSection[] = [];

/** A laid-out page of text: in a cell, a header or a shape it needs no more than this. */
export class TextPage {
  Bounds: CDocumentBounds;
  Pos = 0;
  EndPos = 0;
  X: number;
  Y: number;
  XLimit: number;
  YLimit: number;
  /** Where the frame was before the text moved. */
  OriginX: number;
  OriginY: number;
  OriginXLimit: number;
  OriginYLimit: number;
  Frames: { StartIndex: number; CalculatedFrame: CCalculatedFrame }[] = [];
  readonly Sections: readonly DocumentPageSection[] = noSections;

  constructor({ X, Y, XLimit, YLimit }: ContentFrame = nowhere) {
    this.X = X;
    this.Y = Y;
    this.XLimit = XLimit;
    this.YLimit = YLimit;
    this.OriginX = X;
    this.OriginY = Y;
    this.OriginXLimit = XLimit;
    this.OriginYLimit = YLimit;
    this.Bounds = new CDocumentBounds(X, Y, XLimit, Y);
  }

  Shift(dx: number, dy: number): void {
    shiftRoom(this, dx, dy);
  }
}

/** A page of a document, or of a text in columns. */
export class DocumentPage extends TextPage {
  Width = 0;
  Height = 0;
  /** The number that the page shows, and that of its section's first page. */
  Number = 1;
  FirstNumber = 1;
  /** The element at `EndPos`, which knows where it stands now. */
  LastElement: CDocumentContentElementBase | null = null;
  SectPr: SectPr | null = null;
  /** How far the text had come by then: after many pages that take nothing, the layout ends. */
  IdleBefore = new IdlePages();
  /** Rows that had no room here, and with which others went on that keep with them. */
  RowsAhead: CTableRow[] = [];
  /** How often earlier columns were laid out again for drawings of later text. */
  Returns = 0;
  override Sections: DocumentPageSection[] = [];
  EndSectionParas: object[] = [];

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
}
