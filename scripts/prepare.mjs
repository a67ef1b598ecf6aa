// Makes the generated files that the pages need and that are missing.

/** Each script makes one generated folder, and answers at once when it is up to date. */
const ensure = async (script, name) => (await import(`./${script}`))[name]();

export async function prepare() {
  await Promise.all([
    ensure('build-fontengine.mjs', 'ensureFontEngine'),
    ensure('build-fontpack.mjs', 'ensureFontPack'),
    ensure('build-languages.mjs', 'ensureLanguages'),
  ]);
  // Diagrams are laid out with the fonts.
  await ensure('build-smartarts.mjs', 'ensureSmartArts');
}
