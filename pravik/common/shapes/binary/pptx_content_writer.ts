import type { CMemory } from '../../base/memory/CMemory.ts';
import type { CT_Hyperlink } from '../../format/CT_Hyperlink.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CBodyPr } from '../../format/text/CBodyPr.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { FontRef, StyleRef } from '../../format/theme/StyleRef.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import { textPr } from './textFormatRecords.ts';

/** Writes the text of a shape of a text document. */
export type WriteDocumentText = NonNullable<CBinaryFileWriter['writeDocumentText']>;

/** Writes drawings, themes and texts into other binaries, as records of presentations. */
export class CPPTXContentWriter {
  readonly BinaryFileWriter = new CBinaryFileWriter();
  /** How many writes have begun in each other, and where each began. */
  TreeDrawingIndex = 0;
  private arrayStackStarts: number[] = [];
  private readonly ShapeStateStack: number[][] = [];

  /** Opens a scope, such as that of a copy that is made while something else is written. */
  _Start(): void {
    this.ShapeStateStack.push(this.arrayStackStarts);
    this.arrayStackStarts = [];
  }
  _End(): void {
    this.arrayStackStarts = this.ShapeStateStack.pop() ?? [];
  }

  Start_UseFullUrl(): void {
    this.BinaryFileWriter.Start_UseFullUrl();
  }
  Start_UseDocumentOrigin(origin: string): void {
    this.BinaryFileWriter.Start_UseDocumentOrigin(origin);
  }
  End_UseFullUrl(): void {
    this.BinaryFileWriter.End_UseFullUrl();
  }

  /**
   * Lets the shared writer write into the caller's memory. Its own buffer is a stack of what is in progress: a drawing in
   * the text of another one leaves the bytes of that untouched below it. That text may be written by the shared writer too:
   * then the drawing lands in its place.
   */
  WritePPTXObject(memory: CMemory, write: (writer: CBinaryFileWriter) => void): void {
    const { BinaryFileWriter: writer, arrayStackStarts } = this;
    if (memory === writer) {
      write(writer);
      return;
    }
    const start = writer.pos;
    arrayStackStarts.push(start);
    this.TreeDrawingIndex++;
    try {
      write(writer);
      memory.WriteBuffer(writer.data, start, writer.pos - start);
    } finally {
      this.TreeDrawingIndex--;
      writer.pos = start;
      arrayStackStarts.pop();
    }
  }

  /** A drawing within two records that embed it. */
  WriteDrawing(memory: CMemory, drawing: CGraphicObjectBase, writeText: WriteDocumentText | null = null): void {
    this.WritePPTXObject(memory, (writer) => {
      const { writeDocumentText } = writer;
      if (writeText) writer.writeDocumentText = writeText;
      writer.WriteRecord1(0, drawing, () => writer.WriteRecord1(1, drawing, () => writer.WriteSpTreeElem(drawing)));
      writer.writeDocumentText = writeDocumentText;
    });
  }

  private writeRecord<T>(
    memory: CMemory,
    value: T,
    write: (writer: CBinaryFileWriter, value: T) => void,
    type = 0,
  ): void {
    this.WritePPTXObject(memory, (writer) => writer.WriteRecord1(type, value, () => write(writer, value)));
  }

  WriteTheme(memory: CMemory, theme: CTheme): void {
    this.WritePPTXObject(memory, (writer) => writer.WriteTheme(theme));
  }
  /** A link is of type 0 for a click, and of type 1 for a pointer that rests. */
  WriteHyperlink(memory: CMemory, link: CT_Hyperlink, type: number): void {
    this.writeRecord(memory, link, (writer, value) => writer.Write_Hyperlink2(value), type);
  }
  WriteStyleRef(memory: CMemory, reference: StyleRef): void {
    this.writeRecord(memory, reference, (writer, value) => writer.WriteStyleRef(value));
  }
  WriteFontRef(memory: CMemory, reference: FontRef): void {
    this.writeRecord(memory, reference, (writer, value) => writer.WriteFontRef(value));
  }
  WriteRunProperties(memory: CMemory, properties: CTextPr): void {
    this.writeRecord(memory, properties, (writer, value) => textPr.write(writer, value));
  }
  WriteBodyPr(memory: CMemory, properties: CBodyPr): void {
    this.writeRecord(memory, properties, (writer, value) => writer.WriteBodyPr(value));
  }
  WriteSpPr(memory: CMemory, properties: CSpPr): void {
    this.writeRecord(memory, properties, (writer, value) => writer.WriteSpPr(value));
  }
  WriteUniColor(memory: CMemory, color: CUniColor): void {
    this.writeRecord(memory, color, (writer, value) => writer.WriteUniColor(value));
  }
}

export const pptx_content_writer = new CPPTXContentWriter();
