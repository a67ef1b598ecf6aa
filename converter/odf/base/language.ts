import type { Properties } from './StyleSheet.ts';

const attributes = {
  '': ['fo:language', 'fo:country', 'fo:script', 'style:rfc-language-tag'],
  '-asian': ['style:language-asian', 'style:country-asian', 'style:script-asian', 'style:rfc-language-tag-asian'],
  '-complex': [
    'style:language-complex',
    'style:country-complex',
    'style:script-complex',
    'style:rfc-language-tag-complex',
  ],
} as const;

/** The language of text, like "de-CH"; "-asian" and "-complex" are those for other scripts. */
export function languageOf(properties: Properties, script: keyof typeof attributes = ''): string | undefined {
  const [language, country, letters, whole] = attributes[script].map((name) => {
    const value = properties.get(name);
    return value === 'none' ? undefined : value;
  });
  if (!language || language === 'zxx') return undefined;
  return whole ?? [language, letters, country].filter(Boolean).join('-');
}
