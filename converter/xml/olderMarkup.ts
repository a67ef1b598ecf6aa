// Parts in the older drawing language are no sound XML: lines of texts break as in HTML, with an element that has no end. All
// that follows would lie in it. Trees have a letter there.

export const lineBreak = '\u2028';

export const withoutLineBreaks = (markup: string): string => markup.replace(/<br\s*\/?>\s*(?:<\/br>)?/gi, lineBreak);

export const withLineBreaks = (markup: string): string => markup.replaceAll(lineBreak, '<br/>');
