import { border_Single } from '../../common/base/codes/borders.ts';
import {
  historydescription_Document_Paste,
  historydescription_Presentation_AddDrawing,
} from '../../common/base/codes/historyDescriptions.ts';
import { g_clr_tx1 } from '../../common/base/codes/schemeColors.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import { CreateUnifillSolidFillSchemeColorByIndex } from '../../common/format/fills/createFill.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { UniNvPr } from '../../common/format/shape/nonVisual.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { createImage } from '../../common/shapes/objects/createImage.ts';
import type { LoadedImage } from '../../word/content/contentDrawings.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { CDocumentBorder } from '../../word/properties/CDocumentBorder.ts';
import { CTable } from '../../word/table/CTable.ts';
import type { CPresentation } from './CPresentation.ts';

/** Pictures are no larger than this part of the slide. */
const largestPart = 0.8;

/** Without a style, a table would not be seen: its cells get lines of the colour of text. */
function drawGrid(table: CTable): void {
  const line: Partial<CDocumentBorder> = {
    Value: border_Single,
    Size: 25.4 / 72,
    Unifill: CreateUnifillSolidFillSchemeColorByIndex(g_clr_tx1),
  };
  for (const { Content } of table.Content)
    for (const cell of Content) for (const side of [0, 1, 2, 3] as const) cell.Set_Border(line, side);
}

/** What comes onto slides and stands in no text there. */
export const slideInsertion = methodsOf<CPresentation>()({
  /** Puts drawings onto the current slide, above the others, as one step to undo. They are selected then. */
  addToSlide(make: () => readonly CGraphicObjectBase[], description = historydescription_Document_Paste): void {
    const slide = this.Slides[this.CurPage];
    if (!slide) return;
    let added: readonly CGraphicObjectBase[] = [];
    this.leaveText();
    this.changeDrawings(description, () => {
      added = make();
      for (const drawing of added) slide.addToSpTreeToPos(slide.cSld.spTree.length, drawing);
    });
    for (const drawing of added) slide.graphicObjects.selectObject(drawing, this.CurPage);
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** Adds an empty table. */
  AddTable(columns: number, rows: number): boolean {
    if (columns < 1 || rows < 1 || editor?.isViewMode) return false;
    const width = this.Width * largestPart;
    const grid = Array.from({ length: columns }, () => width / columns);
    this.addToSlide(
      () => [
        this.createFrame(width, (content) => {
          const table = new CTable(this.DrawingDocument, content, true, rows, columns, grid, true);
          if (this.DefaultTableStyleId) table.Set_TableStyle(this.DefaultTableStyleId);
          else drawGrid(table);
          return table;
        }),
      ],
      historydescription_Presentation_AddDrawing,
    );
    return true;
  },

  createFrame(width: number, make: (content: CGraphicFrame['content']) => CTable): CGraphicFrame {
    const frame = new CGraphicFrame();
    frame.setSpPr(new CSpPr());
    frame.setBDeleted(false);
    frame.spPr!.setXfrm(new CXfrm());
    frame.setTransformParams((this.Width - width) / 2, this.Height / 4, width, 0, 0, false, false);
    frame.setNvSpPr(new UniNvPr());
    frame.setGraphicObject(make(frame.content));
    return frame;
  },

  /** Puts pictures into the middle of the slide. */
  AddImages(images: readonly LoadedImage[]): ParaDrawing[] {
    this.addToSlide(() =>
      images.flatMap(({ Image, src }) => {
        if (!Image) return [];
        const [width, height] = [Image.width * g_dKoef_pix_to_mm, Image.height * g_dKoef_pix_to_mm];
        const scale = Math.min(1, (this.Width * largestPart) / width, (this.Height * largestPart) / height);
        const [w, h] = [width * scale, height * scale];
        return [createImage(src, (this.Width - w) / 2, (this.Height - h) / 2, w, h)];
      }),
    );
    return [];
  },

  /** Puts copies of tables onto the slide, each in a frame of its own. */
  AddTables(tables: readonly CTable[]): void {
    this.addToSlide(() =>
      tables.map((table) => {
        const width = table.TableGrid.reduce((sum, column) => sum + column, 0);
        return this.createFrame(width, (content) => table.Copy(content));
      }),
    );
  },
});
