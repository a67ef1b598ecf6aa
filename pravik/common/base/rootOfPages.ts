/** The address of the folder that holds all of the system's pages; those of the editors lie below `ombrel`. */
export function rootOfPages(): string {
  const { href } = location;
  const at = href.indexOf('/ombrel/');
  return at < 0 ? new URL('/', href).href : href.slice(0, at + 1);
}
