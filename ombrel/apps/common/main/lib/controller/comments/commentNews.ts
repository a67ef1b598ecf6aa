/*
 * Brings the engine's events and news about people into the collections. Records are read into
 * comments, filed in the list or under their group, and followed by a redraw; authors' pictures
 * are asked for at the end, once per event. Their answer comes back through avatarsUpdate, which
 * like onUpdateUsers goes through updateAuthors. Lookups cover the groups too, as a comment may
 * belong to one that the panel does not list.
 */
import type { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import { matchReplies } from '#pravik/common/api/matchReplies.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import type { Comment, Reply, SaidAttributes } from '../../model/Comment.ts';
import { type ExternalUser, ExternalUsers } from '../../util/ExternalUsers.ts';
import type { Comments } from './Comments.ts';
import type { PictureRequest } from './commentRecords.ts';

/** What the engine and the host tell of comments and of those who write them. */
export const commentNews = methodsOf<Comments>()({
  findCommentInGroup(id: string | number): Comment | undefined {
    for (const group of this.groupCollection.values()) {
      const found = group.find((comment) => comment.get('uid') === id);
      if (found) return found;
    }
    return undefined;
  },
  // The list is asked first because it is the usual place; the groups are walked through only if
  // it has no such comment.
  findAnyComment(id: string | number): Comment | undefined {
    return this.findComment(id) ?? this.findCommentInGroup(id);
  },
  addCommentToGroupCollection(comment: Comment): void {
    const name = comment.get('groupName')!;
    // Builds a new array instead of pushing, as the stored ones are read-only. The comment must
    // have a group name, which callers check.
    this.groupCollection.set(name, [...(this.groupCollection.get(name) ?? []), comment]);
  },

  /** Comments stand in the order of the text: their places come with an event of their own. */
  get isSortedByPlace(): boolean {
    return this.getComparator().startsWith('position-');
  },

  askForPictures({ arrIds }: PictureRequest): void {
    // Asks nobody when no picture is missing.
    if (arrIds.length) ExternalUsers.get('info', arrIds);
  },

  onApiAddComment(id: string, record: kwe_CCommentData): void {
    if (this.isPDFEditor && this.findAnyComment(id)) return;
    // Handed to the reader together with the record, so that the ids gathered on the way make up
    // one request at the end.
    const request: PictureRequest = { arrIds: [] };
    const comment = this.readSDKComment(id, record, request);
    const group = comment.get('groupName');
    if (group) this.addCommentToGroupCollection(comment);
    // A comment without a group is always listed. One with a group is listed only if that group is
    // among those the list shows now; otherwise it waits in groupCollection.
    if (!group || this.collection.groups?.includes(group)) this.collection.add(comment);
    this.fillUserGroups(comment.get('parsedGroups') ?? []);
    this.updateComments(true, this.isSortedByPlace);
    if (this.showPopover) {
      // Without quoted text there is no place in the text to show, so no popover opens, yet the
      // flags below are cleared all the same.
      if (record.kwe_getQuoteText() !== null) {
        this.api!.kwe_selectComment(id);
        // Must be set before the next call, which may lead straight to the handler that shows the
        // comment.
        this._dontScrollToComment = true;
        this.api!.kwe_showComment(id, true);
      }
      // Otherwise the next comment to arrive, perhaps somebody else's, would open the popover too.
      this.showPopover = false;
      this.editPopover = false;
    }
    this.askForPictures(request);
  },

  onApiAddComments(records: readonly kwe_CCommentData[]): void {
    const request: PictureRequest = { arrIds: [] };
    const comments = records.map((record) => this.readSDKComment(record.kwe_getId(), record, request));
    for (const comment of comments) if (comment.get('groupName')) this.addCommentToGroupCollection(comment);
    // Comments with a group go to groupCollection alone here, the others to the list. The whole
    // batch costs one redraw.
    this.collection.add(comments.filter((comment) => !comment.get('groupName')));
    this.fillUserGroups(comments.flatMap((comment) => comment.get('parsedGroups') ?? []));
    this.updateComments(true, this.isSortedByPlace);
    this.askForPictures(request);
    // Searched after the list is filled, as the comment the link names may be part of this batch.
    const linked = this.linkedGuid && this.collection.findWhere({ guid: this.linkedGuid });
    if (linked) this.onShowComment(linked.get('uid'), true);
  },

  onApiRemoveComment(id: string, isSilent = false): void {
    // A group whose length is unchanged did not hold the comment. The first one that gets shorter
    // ends the search.
    for (const [name, group] of this.groupCollection) {
      const left = group.filter((comment) => comment.get('uid') !== id);
      if (left.length === group.length) continue;
      this.groupCollection.set(name, left);
      break;
    }
    const comment = this.findComment(id);
    // Comes before the removal, while the comment and what was being written to it are still
    // there.
    if (comment) this.saveAnswer(comment);
    if (comment) this.collection.remove(comment);
    // When several are removed at once, the caller passes isSilent and redraws a single time
    // afterwards. The popover below is cared for in either case.
    if (comment && !isSilent) this.updateComments(true, false, false, true);
    const shown = this.findPopupComment(id);
    if (!shown) return;
    this.popoverComments.remove(shown);
    // Kept in step with the popover's comments, because Delete and the keyboard check read this
    // list.
    this.uids = this.uids.filter((one) => one !== id);
    // With its last comment gone the popover has nothing to show and closes; otherwise it is drawn
    // again with the rest.
    if (this.popoverComments.length === 0) this.popover?.hideComments();
    else this.popover?.update();
  },
  onApiRemoveComments(ids: readonly string[] = []): void {
    // Removing three comments thus takes one redraw of the list instead of three.
    for (const id of ids) this.onApiRemoveComment(id, true);
    this.updateComments(true);
  },

  /** What is being written stays open. */
  onApiChangeCommentData(id: string, record: kwe_CCommentData): void {
    const comment = this.findAnyComment(id);
    if (!comment) return;
    const request: PictureRequest = { arrIds: [] };
    const data = this.readComment(record, request);
    const said = record.kwe_getReplies();
    // Reading the record yields new answer objects that know nothing of open boxes. So the new
    // answers are paired with the old ones by time and text, a missing time counting as an empty
    // string.
    const before = matchReplies(said, comment.get('replys'), ({ attributes: { time, reply } }) => [
      time ? String(time) : '',
      reply,
    ]);
    for (const [index, reply] of data.replys!.entries()) {
      // Both lists have the same order, so the index leads from a new answer to its record and on
      // to the old one. Its id and flags are carried over; an answer without a match is new and
      // starts closed.
      const known = before.get(said[index]!)?.attributes;
      if (known) reply.set({ id: known.id, editText: known.editText, editTextInPopover: known.editTextInPopover });
    }
    // A change that has arrived also ends the lock on the comment.
    comment.set({ ...data, lock: false });
    this.updateComments(true, this.isSortedByPlace);
    if (this.findPopupComment(id)) this.popover?.update();
    this.askForPictures(request);
  },
  onChangeComments(changes: readonly { id: string; record: kwe_CCommentData }[] = []): void {
    for (const { id, record } of changes) this.onApiChangeCommentData(id, record);
  },

  onApiLockComment(id: string, userId: string): void {
    const comment = this.findAnyComment(id);
    const user = this.userCollection.findUser(userId);
    if (!comment || !user) return;
    // What stands in the popover is saved before the lock changes the comment and with it what is
    // drawn.
    this.popover?.saveText();
    comment.set({ lock: true, lockuserid: this.view.getUserName(user.get('username')) });
  },
  onApiUnLockComment(id: string): void {
    this.findAnyComment(id)?.set({ lock: false, lockuserid: '' });
  },

  onApiChangeCommentLogicalPosition(positions: Readonly<Record<string, number>>): void {
    // Stored silently, so that moving a hundred comments does not cause a hundred redraws. The one
    // below suffices, and it is needed only if the order depends on the places.
    for (const [id, position] of Object.entries(positions))
      this.findAnyComment(id)?.set('position', position, { silent: true });
    if (this.isSortedByPlace) this.updateComments(true);
  },

  // People

  /** Every comment that authors have a hand in, with its answers. */
  get allComments(): readonly Comment[] {
    return this.groupCollection.size ? [...this.groupCollection.values()].flat() : this.collection.models;
  },

  /** Changes what is known of authors: each comment is drawn once. */
  updateAuthors(change: (said: SaidAttributes) => Partial<SaidAttributes>): void {
    const update = (said: Comment | Reply): boolean => {
      const changes = change(said.attributes);
      const names = Object.keys(changes) as (keyof SaidAttributes)[];
      // Compares by value, so news that repeats what is known counts as no change and draws
      // nothing.
      const isNew = names.some((name) => changes[name] !== said.attributes[name]);
      // Silent, because updateAuthors reports the comment once after its answers have been
      // updated, too.
      if (isNew) (said as Comment).set(changes, { silent: true });
      return isNew;
    };
    for (const comment of this.allComments) {
      // The map has to run to its end before some looks at the results. Calling some with update
      // directly would stop at the first change and leave later answers with old data.
      const isChanged = [comment, ...comment.get('replys')].map(update).some(Boolean);
      if (isChanged) comment.trigger('change', comment);
    }
  },

  onUpdateUsers(): void {
    this.updateAuthors(({ userid, username }) => {
      // A user without a picture leaves the key out altogether, so a picture that came from the
      // host is not overwritten.
      const avatar = this.userCollection.findOriginalUser(String(userid))?.get('avatar');
      return { usercolor: this.colorOf(userid, username), ...(avatar && { avatar }) };
    });
  },

  avatarsUpdate(kind: string, users: readonly ExternalUser[]): void {
    // Matches the kind that askForPictures requests; lists of users for other purposes are
    // ignored.
    if (kind !== 'info') return;
    const pictures = new Map(users.map(({ id, image }) => [id, image]));
    this.updateAuthors(({ userid }) => {
      const avatar = pictures.get(String(userid));
      // An empty object means no change, so comments of people without a picture in this answer
      // are not redrawn.
      return avatar ? { avatar } : {};
    });
  },
});
