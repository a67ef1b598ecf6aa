// Dates and times as fields of PDF files write them.

const months = 'January February March April May June July August September October November December'.split(' ');
const days = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ');

/** The formats that have numbers. */
export const dateFormats = [
  ...['m/d', 'm/d/yy', 'mm/dd/yy', 'mm/yy', 'd-mmm', 'd-mmm-yy', 'dd-mmm-yy', 'yy-mm-dd', 'mmm-yy', 'mmmm-yy'],
  ...['mmm d, yyyy', 'mmmm d, yyyy', 'm/d/yy h:MM tt', 'm/d/yy HH:MM'],
];
export const timeFormats = ['HH:MM', 'h:MM tt', 'HH:MM:ss', 'h:MM:ss tt'];

const token = /\\(.)|d{1,4}|m{1,4}|y{4}|y{2}|H{1,2}|h{1,2}|M{1,2}|s{1,2}|t{1,2}/g;
const padded = (value: number, width: number): string => String(value).padStart(width, '0');

export function writeDate(date: Date, format: string): string {
  const hours = date.getHours();
  const writers: Readonly<Record<string, (width: number) => string>> = {
    d: (width) =>
      width < 3 ? padded(date.getDate(), width) : days[date.getDay()]!.slice(0, width === 3 ? 3 : undefined),
    m: (width) =>
      width < 3 ? padded(date.getMonth() + 1, width) : months[date.getMonth()]!.slice(0, width === 3 ? 3 : undefined),
    y: (width) => padded(width === 2 ? date.getFullYear() % 100 : date.getFullYear(), width),
    H: (width) => padded(hours, width),
    h: (width) => padded(hours % 12 || 12, width),
    M: (width) => padded(date.getMinutes(), width),
    s: (width) => padded(date.getSeconds(), width),
    t: (width) => (hours < 12 ? 'am' : 'pm').slice(0, width),
  };
  return format.replace(token, (part, plain?: string) => plain ?? writers[part[0]!]!(part.length));
}

/** Two digits mean a year around this one. */
const fullYear = (year: number, text: string): number =>
  text.length > 2 ? year : year < 50 ? 2000 + year : 1900 + year;

/** Reads a date in the order of the format, whatever stands between its parts. Null where there is none. */
export function readDate(text: string, format: string, now = new Date()): Date | null {
  const order = (format.match(token) ?? []).map((part) => part[0]!).filter((part) => part !== '\\' && part !== 't');
  const parts = text.match(/\d+|\p{L}+/gu) ?? [];
  const isLate = parts.some((part) => /^pm?$/i.test(part));
  const isEarly = parts.some((part) => /^am?$/i.test(part));
  const found: Record<string, number> = {};
  const monthOf = (part: string): number =>
    part.length < 3 ? -1 : months.findIndex((month) => month.toLowerCase().startsWith(part.toLowerCase().slice(0, 3)));
  const named = parts.find((part) => monthOf(part) >= 0);
  if (named) found['m'] = monthOf(named) + 1;
  const numbers = parts.filter((part) => /^\d/.test(part));
  const wanted = order.filter((part, index) => order.indexOf(part) === index && !(part === 'm' && named));
  if (numbers.length === 0 || numbers.length > wanted.length) return null;
  // A word in place of a number is the month in another language.
  if (wanted.includes('m') && numbers.length < wanted.length && parts.some((part) => /^\p{L}{3}/u.test(part)))
    return null;
  // A year of four digits is known wherever it stands.
  const year4 = wanted.includes('y') ? numbers.findIndex((digits) => digits.length === 4) : -1;
  if (year4 >= 0) {
    found['y'] = Number(numbers.splice(year4, 1)[0]);
    wanted.splice(wanted.indexOf('y'), 1);
    // Whoever begins with the year goes on with the month.
    if (year4 === 0) wanted.sort((one, other) => Number(other === 'm') - Number(one === 'm'));
  }
  for (const [index, digits] of numbers.entries()) {
    const part = wanted[index]!;
    found[part] = part === 'y' ? fullYear(Number(digits), digits) : Number(digits);
  }
  // There are only twelve months: who writes the day first is understood.
  if (found['m']! > 12 && found['d']! <= 12) [found['m'], found['d']] = [found['d']!, found['m']!];
  // A day alone is in no month.
  if (found['d'] !== undefined && found['m'] === undefined && order.includes('m')) return null;
  const isTime = !order.some((part) => 'dmy'.includes(part));
  const year = found['y'] ?? now.getFullYear();
  const month = found['m'] ?? (isTime ? now.getMonth() + 1 : 1);
  const day = found['d'] ?? (isTime ? now.getDate() : 1);
  let hours = found['H'] ?? found['h'] ?? 0;
  if (isLate && hours < 12) hours += 12;
  if (isEarly && hours === 12) hours = 0;
  const [minutes, seconds] = [found['M'] ?? 0, found['s'] ?? 0];
  const date = new Date(year, month - 1, day, hours, minutes, seconds);
  const isReal =
    date.getFullYear() === year &&
    date.getMonth() === month - 1 &&
    date.getDate() === day &&
    hours < 24 &&
    minutes < 60 &&
    seconds < 60;
  return isReal ? date : null;
}
