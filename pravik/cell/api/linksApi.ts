import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import type { Range } from '../base/Range.ts';
import { Hyperlink } from '../sheet/links/Hyperlink.ts';
import { linkOfCell, ownLinkOf } from '../sheet/links/linkOfCell.ts';
import { findPlace, locationOf } from '../sheet/links/linkPlace.ts';
import type { RangeDataElement } from '../sheet/ranges/RangeDataManager.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { partsShown } from '../tables/filterRows.ts';
import { withinData } from '../view/dataEdges.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** A link as people see it: it leads to an address or to a place in the workbook. */
export interface LinkSettings {
  readonly address: string;
  readonly place: string;
  /** Null where the cell has something else than a text. */
  readonly text: string | null;
  readonly tip: string;
}

/** Cells of the selected ranges that a filter doesn't hide. */
const selectedParts = (sheet: Worksheet, of = (range: Range): Range => range): Range[] =>
  sheet.selectionRange.ranges.flatMap((range) => partsShown(sheet, of(range)));

/** Links of cells. */
export const linksApi = methodsOf<kwe_spreadsheet_api>()({
  linkAt({ r1, c1 }: Range): RangeDataElement<Hyperlink> | null {
    return this.view.sheet && ownLinkOf(this.view.sheet, r1, c1);
  },
  /** Whether the active cell has a link. */
  kwe_hasHyperlink(): boolean {
    if (this.drawnTexts) return this.drawnLink() !== null;
    return this.view.sheet !== null && this.linkAt(this.view.activeCell) !== null;
  },
  /** The active cell's link; an empty one where there is none. */
  kwe_getHyperlink(): LinkSettings {
    const { view } = this;
    if (this.drawnTexts) return this.linkOfDrawing();
    const { r1, c1 } = view.activeCell;
    const { Hyperlink: address, Location, Tooltip } = this.linkAt(view.activeCell)?.data ?? new Hyperlink();
    const text = view.sheet!.getRange3(r1, c1, r1, c1).ofFirstCell((cell) => {
      const isText = cell.isNullText() || (cell.getType() === CellValueType.String && cell.text !== null);
      return isText && !cell.isFormula() ? cell.getValueWithoutFormat() : null;
    });
    const isInner = !address || address.startsWith('#');
    const place = Location ?? (isInner ? (address ?? '').slice(1) : '');
    return { address: isInner ? '' : address, place, text, tip: Tooltip ?? '' };
  },
  /** Whether a link can lead there. */
  kwe_isLinkPlace(text: string): boolean {
    const { sheet } = this.view;
    return sheet !== null && findPlace(sheet, text) !== null;
  },
  /** Makes the selected cells a link. Those that are one already keep their look. */
  kwe_setHyperlink({ address, place, text, tip }: LinkSettings): void {
    const { view } = this;
    const { sheet } = view;
    if (!sheet || !this.canEdit() || this.linkDrawing(address, place, tip) || !this.takeTyped()) return;
    const active = view.activeCell;
    const isTyped = text !== null && text !== this.kwe_getHyperlink().text;
    if (isTyped && !view.allows(sheet.checkContents([active]))) return;
    const link = this.linkAt(active)?.data.clone() ?? new Hyperlink();
    // A place behind an address is one within its page.
    if (!address) link.Location = locationOf(sheet, place);
    else if (link.Hyperlink !== address) link.Location = null;
    link.Hyperlink = address || null;
    link.setVisited(false);
    link.Tooltip = tip || null;
    const change = (): void => {
      view.edit(() => {
        if (isTyped) sheet._getCell(active.r1, active.c1, (cell) => cell.putValue(text));
        const put = ({ r1, c1, r2, c2 }: Range, isKnown: boolean): void => {
          const cells = sheet.getRange3(r1, c1, r2, c2);
          cells.removeHyperlink();
          cells.setHyperlink(link, isKnown);
        };
        // Of whole columns and rows, no cells beyond the content lead anywhere.
        for (const part of selectedParts(sheet, (range) => withinData(sheet, range))) {
          // The link of a part of merged cells is that of them all.
          const known = sheet.hyperlinkManager.within(part).map(({ bbox }) => view.metrics!.wholeCells(bbox));
          let others = [part];
          for (const one of known) others = others.flatMap((other) => one.difference(other));
          for (const one of known) put(one, true);
          for (const one of others) put(one, false);
        }
      });
    };
    if (isTyped) this.withFontsFor(text, change);
    else change();
  },
  /** Takes the links of the selected cells away, and their look. */
  kwe_removeHyperlink(): void {
    if (this.linkDrawing('', '', '')) return;
    this.changeSheet((sheet) => {
      for (const { r1, c1, r2, c2 } of selectedParts(sheet))
        sheet.getRange3(r1, c1, r2, c2).removeHyperlink(null, true);
    });
  },

  kwe_followHyperlink(): void {
    if (this.view.sheet) this.followLink(this.view.activeCell);
  },
  /** Goes where a cell's link leads. "kwe_onHyperlinkClick" gets addresses outside of the workbook. */
  followLink(cell: Range): void {
    const { sheet } = this.view;
    const link = sheet && linkOfCell(sheet, cell.r1, cell.c1);
    if (!link) return;
    const { Hyperlink: address, Location } = link;
    link.setVisited(true);
    this.view.requestPaint();
    if (address && !address.startsWith('#')) {
      this.sendEvent('kwe_onHyperlinkClick', Location ? `${address}#${Location}` : address);
      return;
    }
    const place = findPlace(sheet, Location ?? address ?? '');
    if (!place || place.sheet.getHidden()) {
      this.view.allows(c_oKweError.ID.LinkPlaceMissing);
      return;
    }
    if (place.sheet !== sheet) this.view.showSheet(place.sheet.getIndex());
    this.view.select(place.range);
    this.view.reveal(place.range);
  },
});
