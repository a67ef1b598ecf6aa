import { CMatrix } from '../graphics/CMatrix.ts';
import type { CGraphics } from '../graphics/canvas/CGraphics.ts';
import type { CDocumentRenderer } from '../graphics/print/CDocumentRenderer.ts';
import type { kwe_CAdjustPrint } from './downloadOptions.ts';

/** A page as it goes to paper, in millimetres. */
export interface PrintedPage {
  readonly Width: number;
  readonly Height: number;
  draw(graphics: CGraphics | CDocumentRenderer): void;
}

/** The paper for a page: its own size, unless the person has chosen another one. */
export function paperOf(
  { Width, Height }: PrintedPage,
  print: kwe_CAdjustPrint | null,
): [width: number, height: number] {
  const isLandscape = print?.isLandscape ?? Width > Height;
  const sides = [...(print?.paper ?? [Width, Height])].sort((one, other) => one - other) as [number, number];
  return isLandscape ? [sides[1], sides[0]] : sides;
}

/** Draws a page in the middle of its paper, as large as it fits. */
export function drawOnPaper(
  graphics: CGraphics | CDocumentRenderer,
  page: PrintedPage,
  print: kwe_CAdjustPrint | null,
): void {
  const [width, height] = paperOf(page, print);
  if (width === page.Width && height === page.Height) {
    page.draw(graphics);
    return;
  }
  const scale = Math.min(width / page.Width, height / page.Height);
  const matrix = new CMatrix();
  matrix.SetValues(scale, 0, 0, scale, (width - page.Width * scale) / 2, (height - page.Height * scale) / 2);
  graphics.m_oBaseTransform = matrix;
  graphics.SaveGrState();
  graphics.transform(1, 0, 0, 1, 0, 0);
  // What reaches beyond the page isn't on the paper either.
  graphics.AddClipRect(0, 0, page.Width, page.Height);
  page.draw(graphics);
  graphics.RestoreGrState();
  graphics.m_oBaseTransform = null;
}

/** Records the pages that the person has chosen, one with each step. */
export function* recordOnPaper(
  renderer: CDocumentRenderer,
  pages: readonly PrintedPage[],
  print: kwe_CAdjustPrint | null,
): Generator<void> {
  renderer.printedPages = print?.pages ?? null;
  for (const index of print?.pages ?? pages.keys()) {
    const page = pages[index];
    if (!page) continue;
    renderer.BeginPage(...paperOf(page, print));
    drawOnPaper(renderer, page, print);
    yield;
  }
}
