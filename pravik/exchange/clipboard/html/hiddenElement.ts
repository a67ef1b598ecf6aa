/*
 * Runs a copy through an element that stands outside the visible page. A copy makes the element
 * ready, changes the styles of the page body, has the clipboard object fill the element, selects
 * what is in it and puts things back from a timer. The methods share their state through the
 * clipboard object: ClosureParams holds the styles of the body between start and end, and the
 * DivOnCopy fields tell what the copy has brought.
 */
import { KweBrowser } from '../../../common/base/browser.ts';
import { c_oKweClipboardDataFormat as formats } from '../../../common/base/codes/clipboard.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CClipboardBase } from '../CClipboardBase.ts';

const noBreakSpace = '\u00a0';

/** An element out of sight. Browsers that let nobody set the data of a copy take what is selected in it. */
export const hiddenElement = methodsOf<CClipboardBase>()({
  CommonDiv_Check(): HTMLElement {
    let element = document.getElementById(this.CommonDivId);
    if (!element) {
      element = document.createElement('div');
      element.id = this.CommonDivId;
      element.className = this.CommonDivClassName;
      element.style.cssText = `position: fixed; left: 0px; top: -100px; width: 10000px; height: 100px;
        overflow: hidden; z-index: -1000; font-family: quorvaneDefaultFont; font-size: 11pt; color: black;
        -webkit-user-select: text; user-select: text; display: none`;
      const parent = this.CommonDivIdParent ? document.getElementById(this.CommonDivIdParent) : null;
      (parent ?? document.body).append(element);
    }
    // Set again on each call and not only for a new element, since the answers about copying may
    // have changed since the last one.
    element.contentEditable = String(this.isCopyEnabled() && this.isCopyOutEnabled());
    this.CommonDiv = element;
    return element;
  },

  CommonDiv_Start(): void {
    const { style } = document.body;
    // CommonDiv_End puts these two back and takes a stored overflow as the sign that a start came
    // before it, so they must be read before the lines below change them.
    this.ClosureParams.overflowBody = style.overflow;
    this.ClosureParams.backgroundcolorBody = style.backgroundColor;
    style.overflow = 'hidden';
    style.backgroundColor = 'transparent';
    const element = this.CommonDiv_Check();
    element.style.display = 'block';
    element.replaceChildren();
    style.userSelect = 'text';
    element.style.userSelect = 'all';
  },

  CommonDiv_Select(): void {
    const element = this.CommonDiv_Check();
    const range = document.createRange();
    if (KweBrowser.isMozilla) {
      element.append(noBreakSpace);
      element.prepend(noBreakSpace);
      // The range lies between the two added spaces, so they bound the selection without being
      // part of it.
      range.setStartAfter(element.firstChild!);
      range.setEndBefore(element.lastChild!);
    } else {
      const [only, ...others] = Array.from(element.childNodes);
      // A lone child is wrapped, so that the range over the contents holds a whole element around
      // it. The wrapper resets the weight that a "b" would give.
      if (only && others.length === 0) {
        const wrap = document.createElement('b');
        wrap.style.cssText = 'font-weight:normal; background-color: transparent; color: transparent;';
        only.replaceWith(wrap);
        wrap.append(only);
      }
      range.selectNodeContents(element);
    }
    const selection = getSelection();
    selection?.removeAllRanges();
    selection?.addRange(range);
  },

  CommonDiv_End(): void {
    const { CommonDiv: element, ClosureParams: params } = this;
    // An empty overflow is a stored value too, hence the comparison with undefined. Without a
    // start before it, the page keeps its styles and only the flags and the focus are dealt with.
    if (element && params.overflowBody !== undefined) {
      element.style.display = KweBrowser.isSafari ? 'block' : 'none';
      element.style.userSelect = 'none';
      const { style } = document.body;
      style.userSelect = 'none';
      style.backgroundColor = params.backgroundcolorBody ?? '';
      style.overflow = params.overflowBody;
    }
    this.ClosureParams = {};
    this.CopyFlag = false;
    this.bCut = false;
    this.EndFocus();
  },

  CommonDiv_Copy(): void {
    this.CopyFlag = true;
    this.CommonDiv_Check();
    this.CommonDiv_Start();
    this.ClosureParams.isDivCopy = true;
    this.DivOnCopyHtmlPresent = false;
    this.DivOnCopyText = '';
    this.LastCopyBinary = null;
    this.checkCopy(formats.Text | formats.Html | formats.Internal);
    this.ClosureParams.isDivCopy = false;
    // Plain text is the fallback: it goes in only where no HTML came. As textContent, its "<"
    // stays a letter.
    if (!this.DivOnCopyHtmlPresent && this.DivOnCopyText) this.CommonDiv_Check().textContent = this.DivOnCopyText;
    this.DivOnCopyHtmlPresent = false;
    this.DivOnCopyText = '';
    this.CommonDiv_Select();
    // The browser takes the selection after this method has returned. Ending here directly would
    // hide the element and leave nothing to copy.
    setTimeout(() => this.CommonDiv_End(), 0);
  },
});
