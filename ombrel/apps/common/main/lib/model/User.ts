import { getId } from '../component/BaseView.ts';
import { Model } from '../core/Model.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonModels {
    User: typeof User;
  }
}

export interface UserAttributes {
  /** Unlike any other id of the page. */
  iid: string;
  /** The connection: a person may have several. */
  id: string | undefined;
  /** The person: comments and changes name their authors by it. */
  idOriginal: string | undefined;
  username: string;
  color: string;
  colorval: string | null;
  online: boolean;
  /** The connection can only read. */
  view: boolean;
  hidden: boolean;
  initials: string | undefined;
  avatar: string | null | undefined;
}

/** A connection of somebody to the document. */
export class User extends Model<UserAttributes> {
  override defaults(): Partial<UserAttributes> {
    return {
      iid: getId(),
      username: 'Guest',
      color: '#fff',
      colorval: null,
      online: false,
      view: false,
      hidden: false,
    };
  }
}

Common.Models.User = User;
