/*
 * Turns comments of the interface into records of the engine and back. On the way out, buildOwn
 * stamps a new text with the present time and person, while buildComment and buildReplyComment
 * keep the author and time already there, through buildSaid. On the way in, readSDKComment reads a
 * comment with its replies, and readSaid works out for both what depends on the person looking:
 * whether it is hidden, editable or removable. The caller passes in a PictureRequest, which is
 * filled along the way with the authors whose pictures are not known yet.
 */
import { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { Comment, type CommentAttributes, Reply, type SaidAttributes } from '../../model/Comment.ts';
import { ExternalUsers } from '../../util/ExternalUsers.ts';
import { dateToLocaleTimeString } from '../../util/readDate.ts';
import type { Comments } from './Comments.ts';

const minute = 60_000;

/** The author's own time, and universal time, as records have them. */
const utcDateToString = (date: Date | null): string =>
  date ? String(date.getTime() - date.getTimezoneOffset() * minute) : '';
const qvDateToString = (date: Date | null): string => (date ? String(date.getTime()) : '');

/** Whose pictures are still to be asked for. */
export interface PictureRequest {
  /**
   * Filled without looking for duplicates: an author of three comments can stand here three times.
   */
  arrIds: string[];
}

/** Between the records of the engine and those of the interface. */
export const commentRecords = methodsOf<Comments>()({
  buildCommentData(): kwe_CCommentData {
    return new kwe_CCommentData();
  },

  // Writes one moment twice. Two hours east of universal time the offset is -120 minutes, so the
  // first value is 7,200,000 ms greater than the second. A time of 0 means none and gives two
  // empty strings.
  putTime(record: kwe_CCommentData, time: number): void {
    const date = time ? new Date(time) : null;
    record.kwe_putTime(utcDateToString(date));
    record.kwe_putQuorvaneTime(qvDateToString(date));
  },

  /** Something that the person says now. */
  buildOwn(text: string): kwe_CCommentData {
    const record = this.buildCommentData();
    record.kwe_putText(text);
    this.putTime(record, Date.now());
    this.putAuthor(record);
    return record;
  },
  /** Whoever changes what was said has said it. */
  putAuthor(record: kwe_CCommentData): void {
    record.kwe_putUserId(this.api?.DocInfo?.get_UserId?.() ?? this.currentUserId);
    record.kwe_putUserName(this.currentName);
  },

  /** The name under which the person writes. */
  get currentName(): string {
    // An empty name falls through to that of the engine as well, unlike the id in putAuthor, which
    // gives way only to null or undefined.
    return UserInfoParser.getCurrentName() || (this.api?.DocInfo?.get_UserName() ?? '');
  },

  buildSaid(said: SaidAttributes, text: string): kwe_CCommentData {
    const record = this.buildCommentData();
    record.kwe_putText(text);
    this.putTime(record, said.time);
    record.kwe_putUserId(String(said.userid));
    record.kwe_putUserName(said.username);
    record.kwe_putUserData(said.userdata);
    return record;
  },

  /** The comment without its answers. */
  buildComment(comment: Comment): kwe_CCommentData {
    const { attributes } = comment;
    const record = this.buildSaid(attributes, attributes.comment);
    record.kwe_putQuoteText(attributes.quote);
    record.kwe_putSolved(attributes.resolved);
    record.kwe_putGuid(attributes.guid);
    record.kwe_putDocumentFlag(attributes.unattached);
    return record;
  },
  buildReplyComment(reply: Reply): kwe_CCommentData {
    return this.buildSaid(reply.attributes, reply.get('reply'));
  },

  /** The same as the engine has it, now. */
  readSDKComment(id: string, record: kwe_CCommentData, request: PictureRequest): Comment {
    // The id comes from the caller, since readComment yields a guid but no uid.
    return new Comment({ uid: id, ...this.readComment(record, request) });
  },

  readComment(record: kwe_CCommentData, request: PictureRequest): Partial<CommentAttributes> {
    const username = record.kwe_getUserName();
    return {
      ...this.readSaid(record, request),
      guid: record.kwe_getGuid(),
      parsedGroups: UserInfoParser.getParsedGroups(username),
      quote: record.kwe_getQuoteText(),
      comment: record.kwe_getText(),
      resolved: record.kwe_getSolved(),
      unattached: record.kwe_getDocumentFlag(),
      replys: record
        .kwe_getReplies()
        .map((reply) => new Reply({ ...this.readSaid(reply, request), reply: reply.kwe_getText() })),
    };
  },

  readSaid(record: kwe_CCommentData, request: PictureRequest): Partial<SaidAttributes> {
    const [userid, username] = [record.kwe_getUserId(), record.kwe_getUserName()];
    // Only the universal time is read back. One that is empty or not a number becomes 0, which
    // leaves the date blank and which putTime writes as empty again.
    const time = Number(record.kwe_getQuorvaneTime()) || 0;
    const avatar = userid ? ExternalUsers.getImage(userid) : null;
    // Here undefined means that the picture is still to be asked for; null, as for an author
    // without an id, asks for nothing.
    if (avatar === undefined) request.arrIds.push(userid);
    return {
      userid,
      username,
      parsedName: UserInfoParser.getParsedName(username),
      usercolor: this.colorOf(userid, username),
      avatar,
      userdata: record.kwe_getUserData(),
      time,
      date: time ? this.dateToLocaleTimeString(new Date(time)) : '',
      hide: !UserInfoParser.canViewComment(username),
      editable: this.mode.canEditComments && UserInfoParser.canEditComment(username),
      removable: UserInfoParser.canDeleteComment(username),
    };
  },

  colorOf(userid: string | number, username: string): string {
    const known = userid ? this.userCollection.findOriginalUser(String(userid)) : undefined;
    // Somebody without an id gets a color by name, so that the lookup still has something to go
    // by.
    return known?.get('color') ?? ExternalUsers.getColor(String(userid || username));
  },

  dateToLocaleTimeString(date: Date): string {
    // This calls the imported function, not the method itself: a method's name is no variable
    // inside it.
    return dateToLocaleTimeString(date, this.mode.lang);
  },
});
