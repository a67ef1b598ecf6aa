import type { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { decodeXml, encodeXml } from '#pravik/common/xml/entities.ts';

/** What somebody has said of a plain text. */
export type TextChoice = Partial<Omit<kwe_CTextOptions, 'kwe_getCodePage' | 'kwe_getTextQualifier'>>;

/** What one conversion is told. */
export interface ConverterParameters {
  /** Paths of the input and the output file. */
  input: string;
  output: string;
  /** The output's format, one of the codes of `FORMAT`. */
  formatTo: number;
  /** Folders of font, theme and media files. */
  fonts: string;
  themes: string;
  media: string;
  /** Of an input that is plain text. */
  text?: TextChoice | undefined;
}

const texts = ['input', 'output', 'fonts', 'themes', 'media'] as const;

/** The parameters file. */
export function writeParameters(parameters: ConverterParameters): string {
  const fields = texts.map((name) => `<${name}>${encodeXml(parameters[name])}</${name}>`);
  const text = parameters.text ? `<text>${encodeXml(JSON.stringify(parameters.text))}</text>` : '';
  return `<?xml version="1.0" encoding="utf-8"?><parameters>${fields.join('')}<formatTo>${parameters.formatTo}</formatTo>${text}</parameters>`;
}

export function readParameters(xml: string): ConverterParameters {
  const field = (name: string): string => {
    const found = new RegExp(`<${name}>([^<]*)</${name}>`).exec(xml)?.[1];
    if (!found) throw new Error(`the parameters file lacks ${name}`);
    return decodeXml(found);
  };
  const formatTo = Number(field('formatTo'));
  if (!Number.isInteger(formatTo)) throw new Error('the parameters file names no output format');
  const [input, output, fonts, themes, media] = texts.map(field) as [string, string, string, string, string];
  const choice = /<text>([^<]*)<\/text>/.exec(xml)?.[1];
  const text = choice === undefined ? undefined : (JSON.parse(decodeXml(choice)) as TextChoice);
  return { input, output, formatTo, fonts, themes, media, text };
}
