/** A name's extension with its dot; a name that begins with its only dot has none. */
export function extensionOf(name: string): string {
  const at = name.lastIndexOf('.');
  return at > 0 ? name.slice(at) : '';
}

export const cutExtension = (name: string): string => name.slice(0, name.length - extensionOf(name).length);

/** What is said of characters that no system allows in a file's name. */
export const forbiddenCharacters = '*+:"<>?|/';

export const isAllowedName = (name: string): boolean => !/[\t*+:"<>?|\\/]/.test(name);
