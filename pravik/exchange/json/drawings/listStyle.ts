import { TextListStyle } from '../../../common/format/text/TextListStyle.ts';
import type { Codec } from '../base/node.ts';
import { drawingParagraphProperties } from '../text/paragraphProperties.ts';

/** What the levels of a text in a drawing look like: the default one and nine below each other. */
export const listStyle: Codec<TextListStyle> = {
  write: ({ levels }, writer) =>
    levels.map((level) => level && (drawingParagraphProperties.write(level, writer) ?? null)),
  read(json, reader) {
    if (!Array.isArray(json)) return undefined;
    const style = new TextListStyle();
    style.levels = style.levels.map((_level, index) => drawingParagraphProperties.read(json[index], reader) ?? null);
    return style;
  },
};
