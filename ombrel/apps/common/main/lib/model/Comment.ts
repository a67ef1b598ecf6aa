import { getId } from '../component/BaseView.ts';
import { Model } from '../core/Model.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonModels {
    Comment: typeof Comment;
    Reply: typeof Reply;
  }
}

/** What a comment and an answer to one have in common. */
export interface SaidAttributes {
  /** Unlike any other id of the page. */
  id: string;
  /** Milliseconds in universal time; 0 for none. */
  time: number;
  /** The same moment as people read it. */
  date: string | undefined;
  userid: string | number;
  /** With the groups of the author, and without them. */
  username: string;
  parsedName: string;
  usercolor: string | null;
  /** The address of the author's picture. */
  avatar: string | null | undefined;
  userdata: string;
  /** It is being changed in the panel, or in the popover. */
  editText: boolean;
  editTextInPopover: boolean;
  editable: boolean;
  removable: boolean;
  hide: boolean;
  /** The view that shows the record. */
  scope: object | null;
}

export interface ReplyAttributes extends SaidAttributes {
  reply: string;
}

const said = (): Omit<SaidAttributes, 'date' | 'avatar'> => ({
  id: getId(),
  time: 0,
  userid: 0,
  username: 'Guest',
  parsedName: 'Guest',
  usercolor: null,
  userdata: '',
  editText: false,
  editTextInPopover: false,
  editable: true,
  removable: true,
  hide: false,
  scope: null,
});

/** An answer to a comment. */
export class Reply extends Model<ReplyAttributes> {
  override defaults(): Partial<ReplyAttributes> {
    return { ...said(), reply: '' };
  }
}

export interface CommentAttributes extends SaidAttributes {
  /** The engine's id. */
  uid: string | number;
  /** The comment's name for good. */
  guid: string;
  parsedGroups: readonly string[] | undefined;
  /** The commented text; null for a comment on none. */
  quote: string | null;
  comment: string;
  resolved: boolean;
  /** Somebody else changes it. */
  lock: boolean;
  lockuserid: string;
  /** It concerns the document as a whole. */
  unattached: boolean;
  /** Its place in the document, -1 before it is known. */
  position: number;
  showReply: boolean;
  showReplyInPopover: boolean;
  /** The last one that is seen in the panel. */
  last: boolean | undefined;
  replys: readonly Reply[];
  hideAddReply: boolean;
  filtered: boolean;
  /** Shown in passing: there is nothing to press. */
  hint: boolean;
  fullInfoInHint: boolean;
  /** Stands for a comment that is still being written. */
  dummy: boolean | undefined;
  /** The group of comments that it belongs to. */
  groupName: string | undefined;
}

/** A comment as the interface shows it. What it says changes only when the engine tells so. */
export class Comment extends Model<CommentAttributes> {
  override defaults(): Partial<CommentAttributes> {
    return {
      ...said(),
      uid: 0,
      guid: '',
      quote: '',
      comment: '',
      resolved: false,
      lock: false,
      lockuserid: '',
      unattached: false,
      position: -1,
      showReply: false,
      showReplyInPopover: false,
      replys: [],
      hideAddReply: false,
      filtered: false,
      hint: false,
      fullInfoInHint: false,
    };
  }
}

Object.assign(Common.Models, { Comment, Reply });
