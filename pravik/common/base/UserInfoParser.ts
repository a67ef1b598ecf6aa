/** A user name can carry the user's groups: "group, group", a no-break space, the name itself. */
const separator = '\u00a0';
let parse = false;
let currentName = '';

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
};
