import { getId } from '../component/BaseView.ts';
import { Model } from '../core/Model.ts';
import type { Markup } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonModels {
    ReviewChange: typeof ReviewChange;
  }
}

/** Who shows changes: it knows how names are read, and what may be done. */
export interface ReviewScope {
  getUserName(name: string): string;
  readonly appConfig: { readonly isReviewOnly?: boolean };
}

export interface ReviewChangeAttributes {
  /** Unlike any other id of the page. */
  id: string;
  /** The engine's id. */
  uid: string | number;
  userid: string | number;
  username: string;
  usercolor: string | null;
  avatar: string | null | undefined;
  initials: string | undefined;
  date: string | undefined;
  /** What has changed. */
  changetext: Markup | string;
  lock: boolean;
  lockuser: string;
  type: number;
  /** The engine's own object, by which it is accepted or rejected. */
  changedata: object | null;
  /** There is nothing to press. */
  hint: boolean;
  editable: boolean;
  /** Moved text has another end, to which one can go. */
  goto: boolean | undefined;
  docProtection: { readonly isReviewOnly?: boolean } | undefined;
  scope: ReviewScope | null;
}

/** A tracked change as the popover shows it. */
export class ReviewChange extends Model<ReviewChangeAttributes> {
  override defaults(): Partial<ReviewChangeAttributes> {
    return {
      id: getId(),
      uid: 0,
      userid: 0,
      username: 'Guest',
      usercolor: null,
      changetext: '',
      lock: false,
      lockuser: '',
      type: 0,
      changedata: null,
      hint: false,
      editable: false,
      scope: null,
    };
  }
}

Common.Models.ReviewChange = ReviewChange;
