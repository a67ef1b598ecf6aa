/*
 * Turns the attributes of a tracked change into markup with its author, its text and the buttons
 * that fit. It attaches no listeners; whoever shows the markup finds the buttons by their classes.
 */
import { html, type Markup } from '../../core/markup.ts';
import type { ReviewChangeAttributes } from '../../model/ReviewChange.ts';
import { texts } from '../../util/Locale.ts';
import { authorPicture, itemButton } from '../comments/commentItem.ts';

/**
 * Exported because the list of changes uses the same texts for its tips.
 */
export const popoverTexts = texts('Common.Views.ReviewPopover', {
  textFollowMove: 'Go to the other end of the move',
  txtAccept: 'Accept',
  txtReject: 'Reject',
  textDeleteOwn: 'Take back',
  textClose: 'Close',
  textPopover: 'Comments and changes',
});
const t = popoverTexts;

/** A tracked change: who made it, what it is, and what can be done with it. */
export function reviewChangeItem(change: ReviewChangeAttributes): Markup {
  const { username, usercolor, avatar, initials, date, changetext, hint, editable, scope, lock, lockuser } = change;
  // Either source is enough: then one button to take the change back replaces accepting and
  // rejecting.
  const isOwnWork = scope?.appConfig.isReviewOnly || change.docProtection?.isReviewOnly;
  const actions = isOwnWork
    ? itemButton('btn-delete', 'btn-delete', t.textDeleteOwn, '', t.textDeleteOwn)
    : html`${itemButton('btn-accept', 'btn-accept', t.txtAccept, '', t.txtAccept)}${itemButton('btn-reject', 'btn-reject', t.txtReject, '', t.txtReject)}`;
  // With hint set, both the buttons and the lock line are left out, whatever editable and lock
  // say.
  return html`<header>${authorPicture(username, usercolor, avatar, initials)}
      <span class="author"><b>${scope?.getUserName(username) ?? username}</b><time>${date}</time></span>
      ${change.goto && itemButton('btn-goto', 'btn-goto', t.textFollowMove)}</header>
    <div class="change-text">${changetext}</div>
    ${!hint && editable && html`<div class="change-actions">${actions}</div>`}
    ${!hint && lock && html`<div class="comment-lock"><span>${lockuser}</span></div>`}`;
}
