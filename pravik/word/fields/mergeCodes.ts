// Codes of fields that say something only when letters are made.

/** From here on, a sheet of labels is for the next recipient. */
export const isNextRecipient = (line: string): boolean => /^\s*NEXT\s*$/i.test(line);

/** The same where a condition is met. */
export const isNextRecipientIf = (line: string): boolean => /^\s*NEXTIF\b/i.test(line);

/** Whoever meets its condition gets no letter. */
export const skipsRecipient = (line: string): boolean => /^\s*SKIPIF\b/i.test(line);

/** Numbers badges and letters by the place of their recipient. */
export const countsRecipients = (line: string): boolean => /^\s*MERGE(?:REC|SEQ)\b/i.test(line);

/** Counts those who get one, and not all that the list has. */
export const countsLetters = (line: string): boolean => /^\s*MERGESEQ\b/i.test(line);

/** Whether a field is filled with what a recipient has. */
export const asksRecipient = (line: string): boolean =>
  /^\s*(?:MERGEFIELD|ADDRESSBLOCK|GREETINGLINE|NEXTIF|SKIPIF)\b/i.test(line) ||
  isNextRecipient(line) ||
  countsRecipients(line);
