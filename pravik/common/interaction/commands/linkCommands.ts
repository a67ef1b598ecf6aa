/*
 * Reads, sets and removes the click link of the one selected drawing. The commands work on the
 * records from getLinkHolders, so with nothing or with several drawings selected they find nothing
 * to act on. A place in the document travels as a target that starts with '#': hyperlinkModify
 * puts the sign on, and hyperlinkCheck takes it off again.
 */
import type { HyperlinkSettings } from '../../../word/fields/hyperlinkSettings.ts';
import { methodsOf } from '../../base/methods.ts';
import { CT_Hyperlink, leadsOn, playOnClick } from '../../format/CT_Hyperlink.ts';
import type { CNvPr } from '../../format/shape/nonVisual.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { CHyperlinkProperty } from '../CHyperlinkProperty.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { hyperlinkCollectNonVisualProperties } from './drawingTraits.ts';

/** A jump within a presentation, in place of an address. */
const actionPrefix = 'ppaction';

/** The link of a drawing, as commands on texts know links. */
export interface DrawingLink {
  GetHyperlinkPr(): CHyperlinkProperty;
}

/** Where the one selected drawing leads. The caller of a command has opened the step to undo. */
export const linkCommands = methodsOf<DrawingObjectsController>()({
  /** The records that hold its link: there are none unless one shape, picture or group is selected. */
  getLinkHolders(): CNvPr[] {
    const [drawing, ...others] = this.getSelectedArray();
    const canLead = drawing instanceof CShape || drawing instanceof CImageShape || drawing instanceof CGroupShape;
    return canLead && !others.length ? hyperlinkCollectNonVisualProperties(drawing) : [];
  },

  hyperlinkCanAdd(isCheckingInside = false): boolean {
    const [first] = this.getLinkHolders();
    // With isCheckingInside, an id alone counts as a link that is in the way; a first record with
    // nothing but an action still passes.
    return first !== undefined && !(isCheckingInside && first.hlinkClick?.id);
  },

  hyperlinkCheck(): DrawingLink | null {
    const link = this.getLinkHolders().find(({ hlinkClick }) => leadsOn(hlinkClick))?.hlinkClick;
    if (!link) return null;
    return {
      GetHyperlinkPr: () => {
        const target = link.id || link.action || '';
        // '#Intro' becomes an empty Value with the Anchor 'Intro'; other targets go whole into
        // Value and leave Anchor empty.
        const isPlace = target.startsWith('#');
        const settings = new CHyperlinkProperty({
          Value: isPlace ? '' : target,
          Anchor: isPlace ? target.slice(1) : '',
          ToolTip: link.tooltip ?? '',
        });
        settings.put_InternalHyperlink(link);
        return settings;
      },
    };
  },

  hyperlinkAdd(settings: HyperlinkSettings): void {
    this.hyperlinkModify(settings);
  },

  hyperlinkModify(settings: HyperlinkSettings): void {
    const place = settings.get_Bookmark();
    const target = settings.get_Value() || (place ? `#${place}` : '');
    // Without an address or a bookmark the link in place stays as it is; taking it away is left to
    // hyperlinkRemove.
    if (!target) return;
    for (const holder of this.getLinkHolders()) {
      // The link in place is not edited itself: a duplicate is changed and then handed to
      // setHlinkClick.
      const link = holder.hlinkClick?.createDuplicate() ?? new CT_Hyperlink();
      link.leadTo(target, settings.get_ToolTip());
      if (target.startsWith(actionPrefix)) link.action = target;
      holder.setHlinkClick(link);
    }
  },

  hyperlinkRemove(): void {
    const [drawing] = this.getSelectedArray();
    const isPlayed = drawing instanceof CImageShape && Boolean(drawing.nvPicPr?.nvPr?.unimedia);
    for (const holder of this.getLinkHolders()) {
      // A picture with media gets playOnClick() in place of the link, where other drawings are
      // left with null.
      if (leadsOn(holder.hlinkClick)) holder.setHlinkClick(isPlayed ? playOnClick() : null);
      if (holder.hlinkHover) holder.setHlinkHover(null);
    }
  },
});
