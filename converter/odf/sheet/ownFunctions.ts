import { named } from '#pravik/common/base/named.ts';

// Functions that only programs for open documents have, told by others.

type Written = (...args: string[]) => string | undefined;

/** The Sunday behind the first full moon of spring, from 1900 to 2199. */
function easterSunday(year = ''): string {
  const moon = `MOD(19*MOD(${year},19)+24,30)`;
  const fullMoon = `DATE(${year},3,21)+${moon}-(${moon}=29)-(${moon}=28)*(MOD(${year},19)>10)`;
  return `(${fullMoon}+7-MOD(${fullMoon}-1,7))`;
}

/** Whole spans between two days, or how often a new one began: the last argument says which. */
const between =
  (whole: (start: string, end: string) => string, begun: (start: string, end: string) => string): Written =>
  (start = '', end = '', kind = '') => {
    if (/^[01]$/.test(kind.trim())) return kind.trim() === '0' ? whole(start, end) : begun(start, end);
    return `IF(${kind}=0,${whole(start, end)},${begun(start, end)})`;
  };

/** The number of a week that belongs to the year in which most of it lies. Weeks begin on Sundays if `kind` is 1, else on Mondays. */
const weekOfYear: Written = (day = '', kind = '2') => {
  const wednesday = `(${day})-WEEKDAY(${day})+4`;
  const fromSunday = `(INT((${wednesday}-DATE(YEAR(${wednesday}),1,1))/7)+1)`;
  const fromMonday = `_xlfn.ISOWEEKNUM(${day})`;
  if (/^\d+$/.test(kind.trim())) return Number(kind) === 1 ? fromSunday : fromMonday;
  return `IF(${kind}=1,${fromSunday},${fromMonday})`;
};

const replacing: Written = (text = '', pattern = '', by, flags = '') => {
  if (by === undefined) return `_xlfn.REGEXEXTRACT(${text},${pattern})`;
  return `_xlfn.REGEXREPLACE(${text},${pattern},${by}${/g/i.test(flags) ? '' : ',1'})`;
};

/** What a call of such a function is here, by its arguments. */
export const ownFunctions: Readonly<Record<string, Written>> = named({
  EASTERSUNDAY: easterSunday,
  DAYSINMONTH: (day) => `DAY(EOMONTH(${day},0))`,
  DAYSINYEAR: (day) => `(DATE(YEAR(${day})+1,1,1)-DATE(YEAR(${day}),1,1))`,
  ISLEAPYEAR: (day) => `IF(DAY(DATE(YEAR(${day}),3,0))=29,1,0)`,
  WEEKOFYEAR: weekOfYear,
  WEEKSINYEAR: (day) => `_xlfn.ISOWEEKNUM(DATE(YEAR(${day}),12,28))`,
  WEEKS: between(
    (start, end) => `INT((${end}-(${start}))/7)`,
    (start, end) => `(INT((${end}-2)/7)-INT((${start}-2)/7))`,
  ),
  MONTHS: between(
    (start, end) => `DATEDIF(${start},${end},"m")`,
    (start, end) => `((YEAR(${end})-YEAR(${start}))*12+MONTH(${end})-MONTH(${start}))`,
  ),
  YEARS: between(
    (start, end) => `DATEDIF(${start},${end},"y")`,
    (start, end) => `(YEAR(${end})-YEAR(${start}))`,
  ),
  REGEX: replacing,
  ROUNDSIG: (value, digits) => `IF(${value}=0,0,ROUND(${value},${digits}-1-INT(LOG10(ABS(${value})))))`,
  // Here, functions of these names have no last argument, which tells whether probabilities are summed up.
  BETADIST: (x, alpha, beta, from, to, isSum) =>
    isSum === undefined ? undefined : `_xlfn.BETA.DIST(${x},${alpha},${beta},${isSum},${from},${to})`,
  HYPGEOMDIST: (...args) => (args.length === 5 ? `_xlfn.HYPGEOM.DIST(${args.join(',')})` : undefined),
  LOGNORMDIST: (...args) => (args.length === 4 ? `_xlfn.LOGNORM.DIST(${args.join(',')})` : undefined),
  RAWSUBTRACT: (first, ...others) => `(${[first, ...others.map((one) => `(${one})`)].join('-')})`,
  COLOR: (red, green, blue, alpha) =>
    `((${red})*65536+(${green})*256+(${blue})${alpha === undefined ? '' : `+(${alpha})*16777216`})`,
  // It gives the cell a look, and adds nothing to its value.
  STYLE: () => '0',
});
