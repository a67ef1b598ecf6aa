const day = 86_400_000;
/** The days from which cells count. The older system has a 29th of February 1900, which there was not. */
const start1900 = Date.UTC(1899, 11, 30);
const start1904 = Date.UTC(1904, 0, 1);
const firstRightDay = 61;

/** The number that cells have for a date in words; undefined for a text that is none. */
export function serialDate(text: string, isFrom1904: boolean): number | undefined {
  if (/^\d{1,2}:/.test(text)) {
    const time = Date.parse(`1970-01-01T${text}Z`);
    return Number.isFinite(time) ? time / day : undefined;
  }
  const written = text.replace(' ', 'T');
  // A time without a zone is that of the sheet, not that of whoever reads it.
  const time = Date.parse(/T[\d:.]+$/.test(written) ? `${written}Z` : written);
  if (!Number.isFinite(time)) return undefined;
  const serial = (time - (isFrom1904 ? start1904 : start1900)) / day;
  return isFrom1904 || serial >= firstRightDay ? serial : serial - 1;
}
