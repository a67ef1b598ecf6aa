// Codes of fields that say something only when letters are made.

/** From here on, a sheet of labels is for the next recipient. */
export const isNextRecipient = (line: string): boolean => /^\s*NEXT\s*$/i.test(line);

/** Numbers badges and letters by the place of their recipient. */
export const countsRecipients = (line: string): boolean => /^\s*MERGE(?:REC|SEQ)\b/i.test(line);

/** Whether a field is filled with what a recipient has. */
export const asksRecipient = (line: string): boolean =>
  /^\s*(?:MERGEFIELD|ADDRESSBLOCK|GREETINGLINE)\b/i.test(line) || isNextRecipient(line) || countsRecipients(line);
