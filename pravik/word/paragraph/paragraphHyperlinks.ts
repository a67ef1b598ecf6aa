import { para_Math } from '../../common/base/codes/paraItems.ts';
import { g_clr_hlink } from '../../common/base/codes/schemeColors.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CreateUnifillSolidFillSchemeColorByIndex } from '../../common/format/fills/createFill.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { HyperlinkSettings } from '../fields/hyperlinkSettings.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentBase, ParagraphItemParent } from './items/CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from './items/CParagraphContentWithParagraphLikeContent.ts';
import type { Paragraph } from './Paragraph.ts';
import { withoutLastSpaces } from './paragraphEditing.ts';

const linkAround = (item: CParagraphContentBase | null): ParaHyperlink | null => {
  let one: object | null = item;
  while (one && !(one instanceof ParaHyperlink))
    one = 'GetParent' in one ? (one as CParagraphContentBase).GetParent() : null;
  return one as ParaHyperlink | null;
};

/** Whether it can stand in the text twice. A picture beside the text would lie on its own copy. */
const canBeRepeated = (item: CParagraphContentBase): boolean =>
  item.IsRun() &&
  item
    .elementsBesideText()
    .every((one) => one.IsText() || one.IsSpace() || one.IsTab() || (one.IsDrawing() && one.IsInline()));

/** Links in the text, as commands make and undo them. */
export const paragraphHyperlinks = methodsOf<Paragraph>()({
  /** The links of what is selected, or of the cursor's place; null stands for text outside a link. */
  getSelectedLinks(): Set<ParaHyperlink | null> {
    const parts = this.Selection.Use ? this.getSelectedParts().filter(({ run }) => !run.IsParaEndRun()) : [];
    const runs = withoutLastSpaces(parts).map(({ run }) => run);
    return new Set((runs.length ? runs : [this.getCurrentRun()]).map(linkAround));
  },

  /** The links whose text the next letter, or the next one that is taken away, may belong to. */
  linksAtCursor(): Set<ParaHyperlink> {
    const { Content, CurPos, Selection } = this;
    const places = Selection.Use ? [Selection.StartPos, Selection.EndPos] : [CurPos.ContentPos];
    let [first, last] = [Math.min(...places) - 1, Math.max(...places) + 1];
    while (Content[first]?.IsEmpty()) first--;
    while (Content[last]?.IsEmpty()) last++;
    const around = linkAround(this.getCurrentRun());
    const items: readonly unknown[] = [around, ...Content.slice(Math.max(0, first), last + 1)];
    return new Set(items.filter((item) => item instanceof ParaHyperlink));
  },

  /** A link can be made where at most one is; with a check for links, where none is. */
  CanAddHyperlink(isCheckingInside = false): boolean {
    const links = [...this.getSelectedLinks()].filter((link) => link !== null);
    return links.length <= (isCheckingInside ? 0 : 1);
  },

  /** The link that holds the cursor, or all of the selection. With a check for its end a cursor right behind its text is outside. */
  IsCursorInHyperlink(isCheckingEnd = false): ParaHyperlink | null {
    const [link, ...others] = this.getSelectedLinks();
    if (!link || others.length) return null;
    return isCheckingEnd && !this.Selection.Use && link.Cursor_Is_End() ? null : link;
  },

  /** Makes the selected text a link; without a selection the text of the link is added at the cursor. */
  AddHyperlink(settings: HyperlinkSettings, look?: CTextPr): ParaHyperlink | null {
    const link = new ParaHyperlink();
    link.Value = settings.get_Value() ?? '';
    link.ToolTip = settings.get_ToolTip() ?? '';
    link.Anchor = settings.get_Bookmark() ?? '';
    if (this.isContentSelected()) {
      const isPlain = [...this.getSelectedLinks()].every((around) => !around);
      if (!this.wrapSelection(link)) return null;
      if (isPlain) this.keepAsRemoved(link);
    } else {
      const run = this.createRun();
      const textPr = look ?? this.getCurrentRun()?.Pr.Copy();
      if (textPr) run.Set_Pr(textPr);
      run.AddText(settings.get_Text() || link.Value || link.Anchor);
      link.AddToContent(0, run);
      this.RemoveSelection();
      this.Add(link);
    }
    link.CheckRunContent((run) => {
      this.dressAsLink(run);
      return false;
    });
    return link;
  },

  /**
   * While changes are tracked, the text of a link that is made, changed or taken away stays before it as removed text, with
   * the link that it was in, and counts as added where it is now.
   */
  keepAsRemoved(link: ParaHyperlink, before?: ParaHyperlink): void {
    const { LogicDocument: document } = this;
    const parent = link.GetParent();
    if (!parent || !document?.IsTrackRevisions() || !link.Content.every(canBeRepeated)) return;
    const runs = (link.Content as ParaRun[]).filter((run) => !run.IsEmpty() && run.GetReviewType() !== reviewtype_Add);
    if (runs.every((run) => run.GetReviewType() === reviewtype_Remove)) return;
    const removed = runs.map((run) => {
      if (run.GetReviewType() === reviewtype_Remove) {
        link.RemoveFromContent(link.Content.indexOf(run), 1);
        return run;
      }
      // Nobody has added what its drawings hold.
      const copy = document.withoutTracking!(() => run.Copy(false)) as ParaRun;
      copy.SetReviewTypeWithInfo(reviewtype_Remove, ReviewInfo.now());
      run.SetReviewTypeWithInfo(reviewtype_Add, ReviewInfo.now());
      return copy;
    });
    for (const run of before ? removed : []) before!.AddToContent(before!.Content.length, run);
    for (const item of before ? [before] : removed) parent.AddToContent(link.GetPosInParent(), item, true);
  },

  dressAsLink(run: ParaRun): void {
    undressLink(run);
    const style = this.bFromDocument ? this.Get_Styles()?.GetDefaultHyperlink() : null;
    if (style) run.Set_RStyle(style);
    else {
      run.SetUnderline(true);
      run.Set_Unifill(CreateUnifillSolidFillSchemeColorByIndex(g_clr_hlink));
    }
  },

  /** Behind a link that ends a paragraph, the text goes on in the font of the link, unless the paragraph's mark has one. */
  dressBehindLink(run: ParaRun): void {
    const { RFonts: own, FontSize: size, RStyle } = run.Pr;
    if (!own.Is_Empty() || size !== undefined || RStyle) return;
    const link = this.Content.slice(0, run.GetPosInParent()).findLast((item) => !item.IsEmpty());
    const last =
      link instanceof ParaHyperlink ? link.Content.findLast((item) => item.IsRun() && !item.IsEmpty()) : null;
    if (!last) return;
    const { RFonts, FontSize, FontSizeCS } = (last as ParaRun).Pr.Copy();
    run.SetPr(Object.assign(run.Pr.Copy(), { RFonts, FontSize, FontSizeCS }));
  },

  /** Something is selected besides the mark at the paragraph's end. */
  isContentSelected(): boolean {
    return this.Selection.Use && this.getSelectedParts().some(({ run }) => !run.IsParaEndRun());
  },

  /** Moves the selected text into an item that holds others; it takes the text's place. False when there is none. */
  wrapSelection(holder: CParagraphContentWithParagraphLikeContent): boolean {
    const [start, selectedEnd] = this.getSelectedRange();
    const limit = this.Get_EndPos(false);
    const end = selectedEnd.Compare(limit) > 0 ? limit : selectedEnd;
    if (start.Compare(end) >= 0) return false;
    const classes = this.GetClassesByPos(start);
    // A part of a link becomes one beside what is left of it.
    const isParted = (item: (typeof classes)[number]): boolean =>
      item.IsRun() || (holder instanceof ParaHyperlink && (item as unknown) instanceof ParaHyperlink);
    let level = 0;
    while (start.Get(level) === end.Get(level) && !isParted(classes[level]!)) level++;
    // A part of an equation is nothing that stands in the text.
    if (classes.slice(0, level).some((item) => item.Type === para_Math)) return false;
    const parent = (level ? classes[level - 1] : this) as unknown as ParagraphItemParent;
    const partAt = (place: typeof start): number => {
      const index = place.Get(level);
      const right = parent.Content[index]!.Split(place, level + 1);
      if (right) parent.AddToContent(index + 1, right);
      return index + 1;
    };
    const behind = partAt(end);
    const count = parent.Content.length - behind;
    const first = partAt(start);
    const items = parent.Content.slice(first, parent.Content.length - count);
    this.DeleteCommentOnRemove = false;
    parent.RemoveFromContent(first, items.length);
    this.DeleteCommentOnRemove = true;
    // A link takes what stood in another one.
    const own = holder.Content.length;
    for (const item of items) holder.AddToContent(holder.Content.length - own, item);
    parent.AddToContent(first, holder);
    for (const at of [first + 1, first - 1]) {
      const rest = parent.Content[at] as unknown;
      if (rest instanceof ParaHyperlink && rest.Is_Empty()) parent.RemoveFromContent(at, 1);
    }
    const path = this.Get_PosByElement(holder)!;
    const last = path.Copy();
    holder.Get_StartPos(path, path.Depth);
    holder.Get_EndPos(false, last, last.Depth);
    this.selectRange(path, last);
    return true;
  },

  /** Gives the link at the cursor another target, and another text if there is one. */
  ModifyHyperlink(settings: HyperlinkSettings): ParaHyperlink | null {
    this.takeLinkField();
    const old = [...this.getSelectedLinks()].find((link) => link !== null);
    const parent = old?.GetParent();
    if (!old || !parent) return null;
    const text = settings.get_Text();
    const isSameText = text === null || text === undefined || text === this.textOfItem(old);
    const link = old.createLike();
    link.ToolTip = settings.get_ToolTip() ?? '';
    // Settings without a target leave the one that there is: marks of programs have no name that people see.
    const Value = settings.get_Value() ?? '';
    const Anchor = settings.get_Bookmark() ?? '';
    if (Anchor || (Value && Value !== old.url)) link.leadTo({ Value, Anchor });
    if (isSameText && link.isLike(old)) return old;
    this.keepAsRemoved(old, old.createLike());
    replaceLink(old, link);
    if (!isSameText) link.MakeSingleRunElement().AddText(text);
    const path = this.Get_PosByElement(link)!;
    link.Get_EndPos(false, path, path.Depth);
    this.RemoveSelection();
    this.Set_ParaContentPos(path, false, -1, -1, false);
    return link;
  },

  /** Its lines end as in the fields where people write them. */
  textOfItem(item: CParagraphContentBase): string {
    const start = this.Get_PosByElement(item)!;
    const end = start.Copy();
    item.Get_StartPos(start, start.Depth);
    item.Get_EndPos(false, end, end.Depth);
    return this.textOfRange(start, end, false, { NewLineSeparator: '\n' });
  },

  /** Turns the first link of the selection, or that at the cursor, back into plain text. */
  RemoveHyperlink(): boolean {
    this.takeLinkField();
    // A selection that begins in plain text is not about a link.
    const [first] = this.getSelectedLinks();
    if (!first) return false;
    this.keepAsRemoved(first, first.createLike());
    this.unwrap(first);
    return true;
  },

  /** Puts what an item holds in the item's place; cursor and selection stay with the text. */
  unwrap(holder: CParagraphContentWithParagraphLikeContent): void {
    const parent = holder.GetParent();
    if (!parent) return;
    const isSelected = this.Selection.Use;
    const isForward = this.GetSelectDirection() > 0;
    const places = isSelected ? this.getSelectedRange() : [this.Get_ParaContentPos()];
    const held = places.map((place) => ({ item: this.GetClassByPos(place)!, at: place.Get(place.GetDepth()) }));
    const items = [...holder.Content];
    const index = holder.GetPosInParent();
    this.RemoveSelection();
    this.DeleteCommentOnRemove = false;
    holder.RemoveFromContent(0, items.length);
    parent.RemoveFromContent(index, 1);
    this.DeleteCommentOnRemove = true;
    for (const [offset, item] of items.entries()) {
      parent.AddToContent(index + offset, item);
      item.CheckRunContent((run) => {
        undressLink(run);
        return false;
      });
    }
    const [start, end] = held.map(({ item, at }) => {
      const path = this.Get_PosByElement(item)!;
      path.Add(at);
      return path;
    });
    if (end) this.selectRange(isForward ? start! : end, isForward ? end : start!);
    else this.Set_ParaContentPos(start!);
  },
});

/** Puts a link in the place of another, around the same text. */
export function replaceLink(old: ParaHyperlink, link: ParaHyperlink): void {
  const parent = old.GetParent();
  const index = old.GetPosInParent();
  const items = [...old.Content];
  old.RemoveFromContent(0, items.length);
  parent?.RemoveFromContent(index, 1);
  for (const [at, item] of items.entries()) link.AddToContent(at, item);
  parent?.AddToContent(index, link);
}

/** Takes what makes text look like a link. */
export function undressLink(run: ParaRun): void {
  run.Set_RStyle(undefined);
  run.SetUnderline(undefined);
  run.Set_Color(undefined);
  run.Set_Unifill(undefined);
}
