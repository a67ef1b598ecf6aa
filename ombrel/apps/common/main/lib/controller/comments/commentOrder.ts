/*
 * Sorts the comments of the panel, filters them by group and state, and gathers requests to draw
 * them. A chosen order or filter goes through updateComments, whose timer calls updateCommentsView
 * once the requests have paused; that refills the collection from groupCollection in order, marks
 * what is filtered out and updates the view. The marks depend on the sorted order, so markLast has
 * to run after the refill. While the panel is hidden the collection is still refilled, but the
 * drawing is put off with flags on the view.
 */
import { methodsOf } from '#pravik/common/base/methods.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { localStorage } from '../../core/localStorage.ts';
import type { Comment } from '../../model/Comment.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { commentTexts as t } from '../../view/comments/texts.ts';
import type { Comments } from './Comments.ts';

type Order = (first: Comment, second: Comment) => number;

const usualOrder = 'date-desc';
const tick = 25;
/** Nobody asks for so long before the list is drawn, in milliseconds. */
const quiet = 100;

/** What the key leaves equal stands in the order of the document. */
const by =
  (key: (comment: Comment) => number): Order =>
  (first, second) =>
    key(first) - key(second) || first.get('position') - second.get('position');
/**
 * Compares lowercased names by character code, not by the rules of a language. Equal names give 0,
 * and the stable array sort in onUpdateFilter then keeps them as they stood.
 */
const compareNames: Order = (first, second) => {
  const [one, other] = [first, second].map((comment) => comment.get('parsedName').toLowerCase()) as [string, string];
  return one < other ? -1 : Number(one > other);
};
/** A comment without a time stands last. */
const lastOfAll = Number.MAX_VALUE;
const timeOf = (comment: Comment): number | null => comment.get('time') as number | null;

/** Somebody writes in the panel: the text would go with the comment. */
const isWrittenAbout = (comment: Comment): boolean =>
  comment.get('editText') || comment.get('showReply') || comment.get('replys').some((reply) => reply.get('editText'));

const orders: Readonly<Record<string, Order>> = {
  'position-asc': by((comment) => comment.get('position')),
  'position-desc': by((comment) => -comment.get('position')),
  'author-asc': compareNames,
  'author-desc': (first, second) => compareNames(second, first),
  'date-asc': by((comment) => timeOf(comment) ?? lastOfAll),
};
const newestFirst = by((comment) => {
  const time = timeOf(comment);
  // Times 1000 and 2000 become -1000 and -2000, so 2000 comes first. A missing time is not
  // negated, or it would lead the list instead of ending it.
  return time === null ? lastOfAll : -time;
});
export const oldestFirst = orders['date-asc']!;

/** Which comments the panel shows, and in which order. */
export const commentOrder = methodsOf<Comments>()({
  // The order

  getComparator(): string {
    return InternalSettings.get<string>(`${this.appPrefix}comments-sort`) ?? usualOrder;
  },

  /** Sorts the list by a key; without one, by that which the person chose last. */
  setComparator(type?: string): void {
    const name = `${this.appPrefix}comments-sort`;
    const key = type ?? localStorage.getItem(name) ?? usualOrder;
    localStorage.setItem(name, key);
    InternalSettings.set(name, key);
    // The usual 'date-desc' has no entry in orders and gets newestFirst here, like a stored key
    // that orders does not know.
    this.collection.order = orders[key] ?? newestFirst;
    if (type !== undefined) this.updateComments(true);
  },

  // Drawing

  /** Asks for the panel to be drawn: once for many who ask. */
  updateComments(isDrawn = false, isNotSorted = false, isTextLoaded = false, isScrollKept = false): void {
    this.updateCommentsTime = Date.now();
    this.disableSort = isNotSorted;
    if (this.timerUpdateComments !== undefined) return;
    this.timerUpdateComments = setInterval(() => {
      // Each request moves updateCommentsTime on. With requests at 0 and 60 ms, the tick at 150
      // sees 90 and waits; the one at 175 sees 115 and draws.
      if (Date.now() - this.updateCommentsTime <= quiet) return;
      clearInterval(this.timerUpdateComments);
      // Emptied before the drawing, so that a request made meanwhile starts its own timer instead
      // of counting on this one.
      this.timerUpdateComments = undefined;
      const { scroller } = this.view.commentsView;
      const top = scroller.getScrollTop();
      this.updateCommentsView(isDrawn, this.disableSort, isTextLoaded);
      if (isScrollKept) scroller.scrollTop(top);
    }, tick);
  },

  updateCommentsView(isDrawn: boolean, isNotSorted: boolean, _isTextLoaded = false): void {
    const { view } = this;
    if (isDrawn && !view.isVisible()) {
      view.needRender = true;
      // Sorts by itself and leaves the filter in needUpdateFilter, so nothing more is needed until
      // the panel is seen.
      this.onUpdateFilter(this.filter, true);
      return;
    }
    if (!isNotSorted || this.isSortedByPlace) this.collection.sort(this.collection.order ?? newestFirst);
    if (isDrawn) {
      // With true it stops after the refill: the popover stays open, and the view is updated just
      // once, below.
      this.onUpdateFilter(this.filter, true);
      this.markLast();
      view.needRender = false;
    }
    // A text that is being written outlives the drawing.
    view.update();
  },

  // Groups of comments

  /** Shows the comments of some groups. */
  onUpdateFilter(filter: readonly string[] | null, isOnlyApplied = false): void {
    if (!filter) return;
    const { view, groupCollection, collection } = this;
    const isHidden = !view.isVisible();
    if (isHidden) view.needUpdateFilter = filter;
    this.filter = filter;
    // A name without a list gets an empty one, so that the lookup below finds an array for each.
    for (const name of filter) if (!groupCollection.has(name)) groupCollection.set(name, []);
    const comments = filter.flatMap((name) => groupCollection.get(name)!);
    // The array from flatMap is new, so sorting it in place leaves the lists in groupCollection
    // untouched.
    collection.reset(comments.sort(collection.order ?? newestFirst));
    collection.groups = filter;
    if (isOnlyApplied || isHidden) return;
    this.popover?.hide();
    view.needUpdateFilter = null;
    this.markLast();
    view.update();
  },

  /** Filters the comments as they are now. The last one that is seen has nothing below it. */
  markLast(): void {
    const { currentGroupFilter: group, currentTypeFilter: state } = this;
    let isFound = false;
    // Walks from the end, so the first seen comment it meets is the last one. If the last of three
    // is filtered out, the second gets the mark.
    for (const comment of this.collection.models.toReversed()) {
      // Both undefined and -1 mean that no group is chosen. Once one is, a comment without
      // parsedGroups counts as being of another.
      const isOther = group !== undefined && group !== -1 && !comment.get('parsedGroups')?.includes(String(group));
      const isSettled = comment.get('resolved');
      const isWrongState = (state === 'open' && isSettled) || (state === 'resolved' && !isSettled);
      comment.set('filtered', (isOther || isWrongState) && !isWrittenAbout(comment), { silent: true });
      const isSeen = !comment.get('hide') && !comment.get('filtered');
      const isLast: boolean = isSeen && !isFound;
      if (isLast || comment.get('last')) comment.set('last', isLast, { silent: true });
      isFound ||= isLast;
    }
  },

  // Groups of authors, and what is settled

  fillUserGroups(groups: readonly string[]): void {
    const { mode, view, userGroups } = this;
    if (!mode.canUseCommentPermissions) return;
    const allowed = UserInfoParser.getCommentPermissions('view');
    const seen = groups.filter((group) => !allowed || allowed.includes(group));
    const joined = [...new Set([...userGroups, ...seen])];
    // Groups are only added here, so an equal length means that nothing new came.
    if (joined.length === userGroups.length) return;
    this.userGroups = joined;
    view.hasFilters = joined.length > 0;
    this.showSortHint();
    view.setGroups(joined, InternalSettings.get<string | number>(`${this.appPrefix}comments-filtergroups`) ?? -1);
  },

  showSortHint(): void {
    const { mode, view } = this;
    const hasMore = mode.canComments && !mode.compatibleFeatures;
    const [filtered, plain] = hasMore ? [t.textSortFilterMore, t.textSortMore] : [t.textSortFilter, t.textSort];
    view.buttonSort.updateHint(view.hasFilters ? filtered : plain);
  },

  chooseGroup(group: string | number): void {
    this.currentGroupFilter = group;
    InternalSettings.set(`${this.appPrefix}comments-filtergroups`, group);
    this.applyCombinedFilter();
  },
  chooseState(state: string): void {
    this.currentTypeFilter = state;
    this.applyCombinedFilter();
  },

  applyCombinedFilter(): void {
    this.markLast();
    this.updateComments(true);
  },
});
