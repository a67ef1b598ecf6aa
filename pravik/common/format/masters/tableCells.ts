import { type ClrMap, GetDefaultColorMap } from '../colors/ClrMap.ts';
import type { CUniFill } from '../fills/CUniFill.ts';
import type { CTheme } from '../theme/CTheme.ts';

/** Whatever can have a drawing's fill for its colour. */
interface Filled {
  readonly Unifill?: CUniFill | null | undefined;
}

interface Mapped {
  readonly clrMap?: ClrMap | null;
}

/** The formatting of a table cell: its shading and the borders that it has. */
interface CellFormatting {
  Check_PresentationPr(theme: CTheme): void;
  readonly Shd?: Filled | null | undefined;
  readonly TableCellBorders?: Partial<Record<(typeof sides)[number], Filled | null | undefined>> | null;
}

const sides = ['Left', 'Top', 'Right', 'Bottom', 'InsideH', 'InsideV'] as const;

/** Computes the colour of an object that has a drawing's fill. */
export function checkObjectUnifill(object: Filled | null | undefined, theme: CTheme, colorMap: ClrMap): void {
  object?.Unifill?.check(theme, colorMap);
}

/** Makes a slide's table cell ready to be drawn: shading and borders get the colours of the theme that the slide shows. */
export function checkTableCellPr<Cell extends CellFormatting>(
  cell: Cell,
  slide: Mapped | null | undefined,
  layout: Mapped | null | undefined,
  master: Mapped | null | undefined,
  theme: CTheme,
): Cell {
  cell.Check_PresentationPr(theme);
  const colorMap = slide?.clrMap ?? layout?.clrMap ?? master?.clrMap ?? GetDefaultColorMap();
  checkObjectUnifill(cell.Shd, theme, colorMap);
  for (const side of sides) checkObjectUnifill(cell.TableCellBorders?.[side], theme, colorMap);
  return cell;
}
