import { c_oKweCalendarType } from '../../../common/base/codes/binary/documentControls.ts';
import { withoutOwn } from '../../../word/controls/ControlAround.ts';
import { CSdtPr } from '../../../word/controls/CSdtPr.ts';
import { type Codec, flag, isObject, type JsonObject, keptRow, keptWith, objectOf, text, words } from '../base/node.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { documentColor } from './looks.ts';
import { textProperties } from './textProperties.ts';

/** What is a record of drawings has no plain form; such fields have a node of their own. */
const own = ['TextPr', 'Color'] as const;

const calendars = words(c_oKweCalendarType, null);

/** What the control says while it is empty, where that is a text of its own. */
function placeholderOf(name: string, writer: WriterToJSON): JsonObject {
  const glossary = writer.document?.GlossaryDocument;
  const part = glossary?.GetDocPartByName(name);
  return part && !glossary!.IsDefaultDocPart(part) ? { placeholder: writer.SerDocContent(part) } : {};
}

/** The settings of a content control, under the names of their record. */
export const controlProperties: Codec<CSdtPr> = {
  write(settings, writer) {
    const { TextPr, Color, Date: day, Placeholder } = settings;
    const plain = JSON.parse(
      JSON.stringify(settings, (key, value: unknown) =>
        (own as readonly string[]).includes(key) || key === 'kept' ? undefined : value,
      ),
    ) as { Date?: object };
    return {
      ...plain,
      ...(day && { Date: { ...plain.Date, Calendar: calendars.write(day.Calendar, writer) } }),
      ...(Placeholder && writer && placeholderOf(Placeholder, writer)),
      rPr: textProperties.write(TextPr, writer),
      ...(Color && { color: documentColor.write(Color, writer) }),
      ...keptWith({ kept: withoutOwn(settings.kept) }, writer),
    };
  },
  read(json, reader) {
    if (!isObject(json)) return undefined;
    const { rPr, color, kept, placeholder, ...plain } = json;
    const day = objectOf(plain['Date']);
    const Calendar = calendars.read(day['Calendar'], reader);
    const settings = new CSdtPr();
    // What the record has from the start stays where nothing is said.
    settings.Set_FromObject(
      Object.fromEntries(
        Object.entries({ ...settings, ...plain, ...(Calendar !== undefined && { Date: { ...day, Calendar } }) }),
      ),
    );
    const { Gallery, Category, Unique } = objectOf(plain['DocPartObj']);
    settings.DocPartObj = {
      Gallery: text.read(Gallery, reader),
      Category: text.read(Category, reader),
      Unique: flag.read(Unique, reader),
    };
    settings.TextPr = textProperties.fill(rPr, settings.TextPr, reader);
    settings.Color = documentColor.read(color, reader);
    keptRow.read(kept, settings, reader);
    if (settings.Placeholder && isObject(placeholder)) reader?.takePlaceholder(settings.Placeholder, placeholder);
    return settings;
  },
};
