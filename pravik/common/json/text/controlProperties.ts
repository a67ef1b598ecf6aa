import { withoutOwn } from '../../../word/controls/ControlAround.ts';
import { CSdtPr } from '../../../word/controls/CSdtPr.ts';
import { type Codec, flag, isObject, keptRow, keptWith, objectOf, text } from '../base/node.ts';
import { documentColor } from './looks.ts';
import { textProperties } from './textProperties.ts';

/** What is a record of drawings has no plain form; such fields have a node of their own. */
const own = ['TextPr', 'Color'] as const;

/** The settings of a content control, under the names of their record. */
export const controlProperties: Codec<CSdtPr> = {
  write(settings, writer) {
    const { TextPr, Color } = settings;
    const plain = JSON.parse(
      JSON.stringify(settings, (key, value: unknown) =>
        (own as readonly string[]).includes(key) || key === 'kept' ? undefined : value,
      ),
    ) as object;
    return {
      ...plain,
      rPr: textProperties.write(TextPr, writer),
      ...(Color && { color: documentColor.write(Color, writer) }),
      ...keptWith({ kept: withoutOwn(settings.kept) }, writer),
    };
  },
  read(json, reader) {
    if (!isObject(json)) return undefined;
    const { rPr, color, kept, ...plain } = objectOf(json);
    const settings = new CSdtPr();
    // What the record has from the start stays where nothing is said.
    settings.Set_FromObject(Object.fromEntries(Object.entries({ ...settings, ...plain })));
    const { Gallery, Category, Unique } = objectOf(plain['DocPartObj']);
    settings.DocPartObj = {
      Gallery: text.read(Gallery, reader),
      Category: text.read(Category, reader),
      Unique: flag.read(Unique, reader),
    };
    settings.TextPr = textProperties.fill(rPr, settings.TextPr, reader);
    settings.Color = documentColor.read(color, reader);
    keptRow.read(kept, settings, reader);
    return settings;
  },
};
