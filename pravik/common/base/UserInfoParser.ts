/** A user name can carry the user's groups: "group, group", a no-break space, the name itself. */
const separator = '\u00a0';
let parse = false;
let currentName = '';

/** The groups whose comments the person may see, change and remove; without a list, those of all. "" stands for people without a group. */
export interface CommentPermissions {
  view?: readonly string[];
  edit?: readonly string[];
  remove?: readonly string[];
}
let permissions: CommentPermissions = {};

export const UserInfoParser = {
  setParser(value: boolean): void {
    parse = value;
  },

  /** The name under which this person edits, with its groups. */
  getCurrentName: (): string => currentName,

  setCurrentName(username: string): void {
    currentName = username;
  },

  getSeparator: (): string => separator,

  getParsedName(username: string): string {
    if (!parse || !username) return username;
    return username.slice(username.indexOf(separator) + 1);
  },

  getParsedGroups(username: string): string[] | undefined {
    if (!parse || !username) return undefined;
    const end = username.indexOf(separator);
    if (end < 0) return [];
    return username
      .slice(0, end)
      .split(',')
      .map((group) => group.trim());
  },

  setCommentPermissions(groups?: CommentPermissions | null): void {
    permissions = groups ?? {};
  },
  getCommentPermissions: (kind: keyof CommentPermissions): readonly string[] | undefined => permissions[kind],

  canViewComment: (username: string): boolean => isAllowed('view', username),
  canEditComment: (username: string): boolean => isAllowed('edit', username),
  canDeleteComment: (username: string): boolean => isAllowed('remove', username),
};

function isAllowed(kind: keyof CommentPermissions, username: string): boolean {
  const allowed = permissions[kind];
  const groups = UserInfoParser.getParsedGroups(username);
  if (!allowed || !groups) return true;
  return (groups.length ? groups : ['']).some((group) => allowed.includes(group));
}
