/*
 * Keeps the users of a document, one record for each connection, and counts them either by
 * connection or by person. Records with the same idOriginal belong to one person. The counts are
 * worked out from the models at each call, so they follow changes of online, view and hidden.
 */
import { Collection } from '../core/Collection.ts';
import { Common } from '../core/namespaces.ts';
import { User, type UserAttributes } from '../model/User.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    Users: typeof Users;
    HistoryUsers: typeof HistoryUsers;
  }
}

class UserList extends Collection<UserAttributes, User> {
  constructor(items: readonly (User | Partial<UserAttributes>)[] = []) {
    super(items, { model: User });
  }

  /** A connection by its id. */
  findUser(id: string): User | undefined {
    return this.findWhere({ id });
  }
}

/** The people who have had a hand in the versions of the document. */
export class HistoryUsers extends UserList {}

/**
 * Someone who is online only to view is not editing.
 */
const isEditing = (user: User): boolean => user.get('online') && !user.get('view');
const isSeen = (user: User): boolean => isEditing(user) && !user.get('hidden');
/**
 * The set drops repeated idOriginal values, so a person with two open connections counts once.
 */
const peopleAmong = (users: readonly User[]): number => new Set(users.map((user) => user.get('idOriginal'))).size;

/** The connections of people to the document. */
export class Users extends UserList {
  /**
   * Viewers and hidden users are included here, unlike in the editing counts below.
   */
  getOnlineCount(): number {
    return this.where({ online: true }).length;
  }
  getEditingCount(): number {
    return this.models.filter(isEditing).length;
  }
  getVisibleEditingCount(): number {
    return this.models.filter(isSeen).length;
  }
  getEditingOriginalCount(): number {
    return peopleAmong(this.models.filter(isEditing));
  }
  getVisibleEditingOriginalCount(): number {
    return peopleAmong(this.models.filter(isSeen));
  }
  /** A person's first connection. */
  findOriginalUser(idOriginal: string): User | undefined {
    return this.findWhere({ idOriginal });
  }
  /**
   * Offline connections are returned as well, since only idOriginal is compared.
   */
  findOriginalUsers(idOriginal: string): User[] {
    return this.where({ idOriginal });
  }
}

Object.assign(Common.Collections, { Users, HistoryUsers });
