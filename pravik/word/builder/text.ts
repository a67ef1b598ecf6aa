/*
 * Adds the script methods of document contents, runs and hyperlinks to their wrapper classes. Each
 * entry pairs readers for the arguments with a callback that gets the wrapper and the values read,
 * and works on the wrapped object inside it. Formatting of runs goes through one shared function,
 * and what is found in the document is handed back in a new wrapper. Link address and tip are
 * changed by putting an altered link in place of the old one, so that the wrapper has to move on
 * to the new link.
 */
import { argument, text, whole, wrapped, written } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { replaceLink } from '../paragraph/paragraphHyperlinks.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { commentArguments, commentOn } from './comments.ts';
import {
  ApiBlockLvlSdt,
  ApiDocumentContent,
  ApiHyperlink,
  ApiInlineLvlSdt,
  ApiRun,
  ApiUnsupported,
  type BlockElement,
  blockElements,
  insertBlock,
  private_GetLogicDocument,
  private_GetSupportedDocContentElement,
  private_GetSupportedParaElement,
} from './frame.ts';
import { IsLinkPPAction, isLinkLength, linkAddress } from './links.ts';
import { wrapInMergeField } from './paragraph.ts';
import { forgetSelection } from './personsSelection.ts';
import { selectAllOf, selectForPerson } from './range.ts';
import { readTextOptions, textOptions } from './textOptions.ts';
import { ApiTextPr, settersOfText } from './textPr.ts';
import { isOnSlides, setTextPr, trackFormat } from './values.ts';

// Texts of blocks, and what stands in a line

const content = methodFor<ApiDocumentContent>();
addWrapperMethods('ApiDocumentContent', ApiDocumentContent, 'documentContent', {
  GetInternalId: content([], ({ Document }) => Document.Id),
  GetElementsCount: content([], ({ Document }) => Document.Content.length),
  /** Nothing for a block that scripts can do nothing with. */
  GetElement: content([whole()], ({ Document: { Content } }, index) => {
    const element = Content[index] && private_GetSupportedDocContentElement(Content[index]);
    // An index with no block behind it gives undefined above and ends here as null too.
    return !element || element instanceof ApiUnsupported ? null : element;
  }),
  GetContent: content([argument('boolean', (value) => Boolean(value), false)], ({ Document }, isCopied) =>
    Document.Content.map((element) =>
      private_GetSupportedDocContentElement(isCopied ? element.Copy(null, { CopyReviewPr: true }) : element),
    ).filter((element) => !(element instanceof ApiUnsupported)),
  ),
  GetText: content([textOptions], ({ Document }, options) => Document.GetText(readTextOptions(options))),
  /** One block, or several that follow each other. */
  Push: content(
    [
      argument('ApiParagraph | ApiTable | ApiBlockLvlSdt | unknown[]', (given) => {
        // A single block becomes a list of one, so that the callback has one case to handle.
        const blocks = [given].flat();
        // The length is tested apart because every() holds for an empty list. One wrong member
        // makes the whole list undefined, so that no part of it is passed on.
        const isGood = blocks.length > 0 && blocks.every((one) => blockElements.some((Class) => one instanceof Class));
        return isGood ? (blocks as BlockElement[]) : undefined;
      }),
    ],
    ({ Document }, blocks) =>
      blocks
        .map((block, index) => insertBlock(Document, block, Document.Content.length, index === blocks.length - 1))
        .every(Boolean),
    { refused: false },
  ),
  AddElement: content(
    [whole(), wrapped<BlockElement>(blockElements)],
    ({ Document }, position, element) => insertBlock(Document, element, position),
    { refused: false },
  ),
});

/**
 * Looks for a content control around the run, starting at the end of its position list and going
 * back; the entry that opens the list is left out. A block control is recognised as the parent of
 * an entry, an inline one as the entry itself. Where one entry fits both, the block control wins.
 */
function controlAround(run: ParaRun): ApiInlineLvlSdt | ApiBlockLvlSdt | null {
  for (const { Class } of [...run.GetDocumentPositionFromObject()].reverse().slice(0, -1)) {
    const parent = (Class as { GetParent?(): unknown }).GetParent?.();
    if (parent instanceof CBlockLevelSdt) return new ApiBlockLvlSdt(parent);
    if (Class instanceof CInlineLevelSdt) return new ApiInlineLvlSdt(Class);
  }
  return null;
}

const run = methodFor<ApiRun>();
/**
 * A run that belongs to no paragraph counts as not in use.
 */
const isInUse = (own: ParaRun): boolean => own.GetParagraph()?.IsUseInDocument() ?? false;

/**
 * Shared by the single setters and SetTextPr, so that both track the change before applying it. It
 * returns the wrapper it was given, which lets scripts chain calls.
 */
function format(own: ApiRun, values: Partial<CTextPr>): ApiRun {
  trackFormat(own.Run);
  own.Run.Apply_Pr(values);
  return own;
}

addWrapperMethods('ApiRun', ApiRun, 'run', {
  ...settersOfText<ApiRun>(format),
  GetText: run([], ({ Run }) => Run.GetText()),
  AddText: run([written('')], ({ Run }, value) => {
    Run.AddText(value, Run.Content.length);
    return true;
  }),
  ClearContent: run([], ({ Run }) => {
    Run.ClearContent();
    return true;
  }),
  GetTextPr: run(
    [],
    ({ Run }) =>
      new ApiTextPr(Run.Pr.Copy(), {
        // The new wrapper holds a copy of the run's properties, so changes to it reach the run by
        // way of this callback. The compiled properties are read from the run at each call instead
        // of being kept.
        set: (textPr) => setTextPr(Run, textPr),
        getCompiled: () => Run.Get_CompiledPr(),
      }),
  ),
  SetTextPr: run([wrapped([ApiTextPr])], (own, { TextPr }) => format(own, TextPr)),
  Select: run([], ({ Run }) => isInUse(Run) && selectForPerson(Run)),
  GetParentContentControl: run([], ({ Run }) => controlAround(Run)),
  WrapInMailMergeField: run([], ({ Run }) => {
    const paragraph = Run.GetParagraph();
    const parent = Run.GetParent();
    const index = Run.GetPosInParent();
    // The position is read before anything changes, and a run with no paragraph, no parent or no
    // place in that parent is left as it is.
    if (!paragraph || !parent || index < 0 || isOnSlides()) return false;
    wrapInMergeField(paragraph, parent, Run.GetText(), [index, index]);
    return true;
  }),
  AddComment: run(commentArguments, ({ Run }, ...said) =>
    isInUse(Run) ? commentOn(() => selectAllOf(Run, false), ...said) : null,
  ),
  MoveCursorToPos: run([whole(undefined, undefined, 0)], ({ Run }, position) => {
    const document = private_GetLogicDocument();
    forgetSelection(document);
    // The old selection goes before the run is tested, so it is gone even when the call returns
    // false.
    document.RemoveSelection();
    if (!isInUse(Run)) return false;
    Run.SetThisElementCurrentInParagraph();
    Run.GetParagraph()!.Document_SetThisElementCurrent(false);
    // Clamped to the run: with 5 elements, 9 becomes 5 and -2 becomes 0.
    Run.State.ContentPos = Math.min(Math.max(position, 0), Run.Content.length);
    return true;
  }),
  /** The mark of a paragraph stands in its last run, which is none of the text. */
  private_GetNextInParent: run([], ({ Run }) => {
    const siblings = (Run.GetParent()?.Content ?? []) as readonly object[];
    // Siblings that aren't runs are passed over. Among run A, a link, run B and the closing run, A
    // leads to B, and B leads to null because the slice stops before the last sibling.
    const next = siblings.slice(siblings.indexOf(Run) + 1, -1).find((one) => (one as ParaRun).IsRun());
    return next ? new ApiRun(next as ParaRun) : null;
  }),
});

const link = methodFor<ApiHyperlink>();
const defaultStyle = (): string | null => private_GetLogicDocument().Styles?.GetDefaultHyperlink() ?? null;

addWrapperMethods('ApiHyperlink', ApiHyperlink, 'hyperlink', {
  GetElement: link([whole()], ({ ParaHyperlink: own }, index) =>
    own.Content[index] ? private_GetSupportedParaElement(own.Content[index]) : null,
  ),
  SetLink: link(
    [text()],
    (own, address) => {
      if (!isLinkLength(address)) return false;
      const link = own.ParaHyperlink.createLike();
      // Outside the document editor such an action is kept exactly as given; every other address
      // goes through linkAddress.
      const isJump = IsLinkPPAction(address) && !private_GetLogicDocument().IsDocumentEditor();
      const Value = isJump ? address : (linkAddress(address) ?? '');
      // The anchor is cleared only when there is a Value. If linkAddress finds none, the link
      // keeps the anchor it had.
      link.leadTo({ Value, Anchor: Value ? '' : link.Anchor });
      replaceLink(own.ParaHyperlink, link);
      // The wrapper must follow the replacement, or later calls would work on the link that has
      // just been taken out.
      own.ParaHyperlink = link;
      return true;
    },
    { refused: false },
  ),
  /** What people read who point at it. */
  SetScreenTipText: link(
    [text()],
    (own, tip) => {
      const link = own.ParaHyperlink.createLike();
      link.ToolTip = tip;
      replaceLink(own.ParaHyperlink, link);
      own.ParaHyperlink = link;
      return true;
    },
    { refused: false },
  ),
  /** The text takes the place of the old one, in the look of its first letters. The link of a drawing has none. */
  SetDisplayedText: link(
    [written()],
    ({ ParaHyperlink: own }, shown) => {
      if (!own.Paragraph) return false;
      // Read before the text goes in, since the link is no longer empty afterwards. Only a link
      // that had no content gets the default style; others keep the look they have.
      const isNew = own.Content.length === 0;
      const only = own.MakeSingleRunElement();
      only.AddText(shown);
      if (isNew) only.Set_RStyle(defaultStyle());
      return true;
    },
    { refused: false },
  ),
  SetDefaultStyle: link([], ({ ParaHyperlink: own }) => {
    for (const item of own.Content) {
      if (!item.IsRun()) continue;
      // Underline and colours set on the run itself would win over those of the style, so they are
      // cleared for the style to show.
      item.SetUnderline(undefined);
      item.Set_Color(undefined);
      item.Set_Unifill(undefined);
      item.Set_RStyle(defaultStyle());
    }
    return true;
  }),
});
