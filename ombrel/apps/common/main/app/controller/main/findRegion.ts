/** What the embedder says of where the person lives. */
export interface RegionSettings {
  /** The old name of the region. */
  location?: string;
  /** A language tag, or the number of one. */
  region?: string | number;
  lang?: string;
}

/** Tags end with the region, where they have one. */
const regionOfTag = (tag: string): string => {
  const parts = tag.split(/[-_]/);
  return parts.length > 1 ? parts.at(-1)! : '';
};

/** The region of the person; an empty one where nobody says it. */
export async function findRegion(settings: RegionSettings, browserLanguage: string): Promise<string> {
  const { location, region, lang = 'en' } = settings;
  if (location) {
    console.log(
      "Obsolete: The 'location' parameter of the 'editorConfig' section is deprecated. Please use 'region' parameter in the 'editorConfig' section instead.",
    );
    return location;
  }
  if (!region) return regionOfTag(lang) || regionOfTag(browserLanguage);
  if (Number.isNaN(Number(region))) return regionOfTag(String(region));
  const { LanguageInfo } = await import('../../../lib/util/LanguageInfo.ts');
  return regionOfTag(LanguageInfo.getLocalLanguageName(Number(region))?.[0] ?? '');
}
