import { pageFamilyOf } from '../../common/fonts/selection/pageFonts.ts';
import type { Range } from '../base/Range.ts';
import { Font } from '../styles/Font.ts';
import { isFinger, smallestForFingers } from './fingers.ts';
import { pixelsPerPoint } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** What is typed can be read at every zoom. */
const smallest = 12;
/** So much of the view a long text may take. */
const leastShare = 0.6;

/** Lays the field over the cell that is typed into, as large as its text needs. */
export function placeInput(input: HTMLTextAreaElement, view: WorkbookView, cell: Range): void {
  const box = input.style.display === 'none' ? null : view.boxInView(cell);
  const { sheet } = view;
  if (!box || !sheet) return;
  const { style } = input;
  const { clientWidth, clientHeight } = view.grid;
  const font = sheet.getRange3(cell.r1, cell.c1, cell.r1, cell.c1).getFont();
  const size = ((font.getSize() ?? Font.defaultSize) * pixelsPerPoint * view.sheetZoom.percent) / 100;
  Object.assign(style, {
    left: `${box.x - 1}px`,
    top: `${box.y - 1}px`,
    fontFamily: `${pageFamilyOf(font.getName() ?? Font.defaultName)}, Arial, sans-serif`,
    fontSize: `${Math.max(isFinger() ? smallestForFingers : smallest, size)}px`,
    fontWeight: font.getBold() ? 'bold' : '',
    fontStyle: font.getItalic() ? 'italic' : '',
    width: '0',
    height: '0',
    whiteSpace: 'pre',
    overflow: 'hidden',
  });
  const leastWidth = box.w + 1;
  const wantedWidth = Math.max(leastWidth, input.scrollWidth + 8);
  const isFromRight = getComputedStyle(input).direction === 'rtl';
  const end = box.x + box.w;
  // A long text goes on in the next line where the view ends, and begins further back where there is little room.
  const mostWidth = Math.max(leastWidth, isFromRight ? end : clientWidth - box.x, clientWidth * leastShare);
  const width = Math.min(wantedWidth, mostWidth);
  style.width = `${width}px`;
  if (width > leastWidth)
    style.left = `${isFromRight ? Math.max(0, end - width) : Math.min(box.x - 1, clientWidth - width)}px`;
  if (wantedWidth > mostWidth) style.whiteSpace = 'pre-wrap';
  const leastHeight = box.h + 1;
  const wantedHeight = Math.max(leastHeight, input.scrollHeight + 4);
  // Above a keyboard there is room for a line or two below the cell: the rest goes up.
  const mostHeight = Math.max(leastHeight, clientHeight - box.y, clientHeight * leastShare);
  const height = Math.min(wantedHeight, mostHeight);
  style.height = `${height}px`;
  if (height > leastHeight) style.top = `${Math.min(box.y - 1, clientHeight - height)}px`;
  if (wantedHeight <= mostHeight) return;
  style.overflow = 'auto';
  if (input.selectionEnd === input.value.length) input.scrollTop = input.scrollHeight;
}
