// What people read about each function while they type: its arguments, and what it does. Arguments in brackets may be left
// out; behind "…" more of the last ones can follow. Only those who type a formula load this.

/** The functions by the groups in which people look for them. */
export const functionTexts = {
  math: `
ABS(number) The number without its sign
ACOS(number) The angle, in radians, that has this cosine
ACOSH(number) The inverse hyperbolic cosine
ACOT(number) The angle, in radians, that has this cotangent
ACOTH(number) The inverse hyperbolic cotangent
AGGREGATE(function, options, range1, [range2], …) A sum, an average or the like that can leave out errors and hidden rows
ARABIC(text) The number that a Roman numeral stands for
ASIN(number) The angle, in radians, that has this sine
ASINH(number) The inverse hyperbolic sine
ATAN(number) The angle, in radians, that has this tangent
ATAN2(x, y) The angle, in radians, from the x axis to a point
ATANH(number) The inverse hyperbolic tangent
BASE(number, base, [least length]) Writes a number with the digits of another base
CEILING(number, multiple) Rounds up to the next multiple
CEILING.MATH(number, [multiple], [away from zero]) Rounds up to a whole number or the next multiple
CEILING.PRECISE(number, [multiple]) Rounds up to a whole number or the next multiple, whatever the sign
COMBIN(number, chosen) In how many ways some of a number of things can be chosen
COMBINA(number, chosen) The same where things can be chosen again
COS(angle) The cosine of an angle in radians
COSH(number) The hyperbolic cosine
COT(angle) The cotangent of an angle in radians
COTH(number) The hyperbolic cotangent
CSC(angle) The cosecant of an angle in radians
CSCH(number) The hyperbolic cosecant
DECIMAL(text, base) The number that a text in another base stands for
DEGREES(angle) Turns radians into degrees
ECMA.CEILING(number, [multiple]) Rounds up to the next multiple
EVEN(number) Rounds away from zero to the next even number
EXP(number) The number e to a power
FACT(number) The product of all whole numbers up to this one
FACTDOUBLE(number) The product of every second whole number down from this one
FLOOR(number, multiple) Rounds down to the next multiple
FLOOR.MATH(number, [multiple], [toward zero]) Rounds down to a whole number or the next multiple
FLOOR.PRECISE(number, [multiple]) Rounds down to a whole number or the next multiple, whatever the sign
GCD(number1, [number2], …) The greatest number that divides all of them
INT(number) Rounds down to a whole number
ISO.CEILING(number, [multiple]) Rounds up to a whole number or the next multiple, whatever the sign
LCM(number1, [number2], …) The least number that all of them divide
LN(number) The natural logarithm
LOG(number, [base]) The logarithm to a base, 10 if none is given
LOG10(number) The logarithm to the base 10
MDETERM(array) The determinant of a matrix
MINVERSE(array) The inverse of a matrix
MMULT(array1, array2) The product of two matrices
MOD(number, divisor) What is left over after a division
MROUND(number, multiple) Rounds to the nearest multiple
MULTINOMIAL(number1, [number2], …) The factorial of a sum, divided by the factorials of its parts
MUNIT(size) The unit matrix
ODD(number) Rounds away from zero to the next odd number
PERCENTOF(part, all) The share of a part in the whole
PI() The number π
POWER(number, power) A number to a power
PRODUCT(number1, [number2], …) Multiplies numbers
QUOTIENT(number, divisor) The whole part of a division
RADIANS(angle) Turns degrees into radians
RAND() A random number from 0 to 1
RANDARRAY([rows], [columns], [least], [greatest], [whole numbers]) A range of random numbers
RANDBETWEEN(least, greatest) A random whole number between two others
ROMAN(number, [form]) Writes a number as a Roman numeral
ROUND(number, [digits]) Rounds to so many decimal places
ROUNDDOWN(number, [digits]) Rounds toward zero
ROUNDUP(number, [digits]) Rounds away from zero
SEC(angle) The secant of an angle in radians
SECH(number) The hyperbolic secant
SEQUENCE(rows, [columns], [start], [step]) A range of numbers that follow each other
SERIESSUM(x, power, step, factors) The sum of a power series
SIGN(number) 1 for numbers above zero, −1 for those below, 0 for zero
SIN(angle) The sine of an angle in radians
SINH(number) The hyperbolic sine
SQRT(number) The square root
SQRTPI(number) The square root of a number times π
SUBTOTAL(function, range1, [range2], …) A sum, an average or the like that leaves out filtered rows and other subtotals
SUM(number1, [number2], …) Adds numbers
SUMIF(range, criteria, [sum range]) Adds the cells that match a condition
SUMIFS(sum range, range1, criteria1, [range2], [criteria2], …) Adds the cells that match several conditions
SUMPRODUCT(array1, [array2], …) Multiplies ranges cell by cell, and adds the products
SUMSQ(number1, [number2], …) Adds the squares of numbers
SUMX2MY2(x values, y values) Adds the differences of the squares of pairs
SUMX2PY2(x values, y values) Adds the sums of the squares of pairs
SUMXMY2(x values, y values) Adds the squares of the differences of pairs
TAN(angle) The tangent of an angle in radians
TANH(number) The hyperbolic tangent
TRUNC(number, [digits]) Cuts off decimal places
`,
  statistics: `
AVEDEV(number1, [number2], …) The average distance from the mean
AVERAGE(number1, [number2], …) The average of numbers
AVERAGEA(value1, [value2], …) The average; texts count as 0, TRUE as 1
AVERAGEIF(range, criteria, [average range]) The average of the cells that match a condition
AVERAGEIFS(average range, range1, criteria1, [range2], [criteria2], …) The average of the cells that match several conditions
BETA.DIST(x, alpha, beta, cumulative, [lower], [upper]) The beta distribution
BETA.INV(probability, alpha, beta, [lower], [upper]) The inverse of the beta distribution
BETADIST(x, alpha, beta, [lower], [upper]) Older form of BETA.DIST
BETAINV(probability, alpha, beta, [lower], [upper]) Older form of BETA.INV
BINOM.DIST(successes, trials, probability, cumulative) The binomial distribution
BINOM.DIST.RANGE(trials, probability, successes, [most successes]) How likely a number of successes is, or one between two numbers
BINOM.INV(trials, probability, limit) The least number of successes whose cumulative probability reaches a limit
BINOMDIST(successes, trials, probability, cumulative) Older form of BINOM.DIST
CHIDIST(x, degrees) Older form of CHISQ.DIST.RT
CHIINV(probability, degrees) Older form of CHISQ.INV.RT
CHISQ.DIST(x, degrees, cumulative) The chi-squared distribution
CHISQ.DIST.RT(x, degrees) The right tail of the chi-squared distribution
CHISQ.INV(probability, degrees) The inverse of the chi-squared distribution
CHISQ.INV.RT(probability, degrees) The inverse of the right tail of the chi-squared distribution
CHISQ.TEST(observed, expected) Tests whether two sets of counts are independent
CHITEST(observed, expected) Older form of CHISQ.TEST
CONFIDENCE(alpha, deviation, size) Older form of CONFIDENCE.NORM
CONFIDENCE.NORM(alpha, deviation, size) How far a mean may be off, by the normal distribution
CONFIDENCE.T(alpha, deviation, size) How far a mean may be off, by Student’s distribution
CORREL(values1, values2) How closely two sets of values are related, from −1 to 1
COUNT(value1, [value2], …) Counts the cells with numbers
COUNTA(value1, [value2], …) Counts the cells that aren’t empty
COUNTBLANK(range) Counts the empty cells
COUNTIF(range, criteria) Counts the cells that match a condition
COUNTIFS(range1, criteria1, [range2], [criteria2], …) Counts the rows or columns that match several conditions
COVAR(values1, values2) Older form of COVARIANCE.P
COVARIANCE.P(values1, values2) The covariance of whole populations
COVARIANCE.S(values1, values2) The covariance of samples
CRITBINOM(trials, probability, limit) Older form of BINOM.INV
DEVSQ(number1, [number2], …) Adds the squares of the distances from the mean
EXPON.DIST(x, lambda, cumulative) The exponential distribution
EXPONDIST(x, lambda, cumulative) Older form of EXPON.DIST
F.DIST(x, degrees1, degrees2, cumulative) The F distribution
F.DIST.RT(x, degrees1, degrees2) The right tail of the F distribution
F.INV(probability, degrees1, degrees2) The inverse of the F distribution
F.INV.RT(probability, degrees1, degrees2) The inverse of the right tail of the F distribution
F.TEST(values1, values2) Tests whether two sets of values vary alike
FDIST(x, degrees1, degrees2) Older form of F.DIST.RT
FINV(probability, degrees1, degrees2) Older form of F.INV.RT
FISHER(x) The Fisher transformation
FISHERINV(y) The inverse of the Fisher transformation
FORECAST(x, known y, known x) Older form of FORECAST.LINEAR
FORECAST.ETS(time, values, times, [season length], [fill gaps], [aggregation]) Goes on with values that have a trend and seasons
FORECAST.ETS.CONFINT(time, values, times, [confidence], [season length], [fill gaps], [aggregation]) How far such a forecast may be off
FORECAST.ETS.SEASONALITY(values, times, [fill gaps], [aggregation]) After how many values the seasons begin again
FORECAST.ETS.STAT(values, times, which, [season length], [fill gaps], [aggregation]) A figure about such a forecast
FORECAST.LINEAR(x, known y, known x) Goes on with a straight line through known points
FREQUENCY(values, limits) Counts how many values lie between limits
FTEST(values1, values2) Older form of F.TEST
GAMMA(number) The gamma function
GAMMA.DIST(x, alpha, beta, cumulative) The gamma distribution
GAMMA.INV(probability, alpha, beta) The inverse of the gamma distribution
GAMMADIST(x, alpha, beta, cumulative) Older form of GAMMA.DIST
GAMMAINV(probability, alpha, beta) Older form of GAMMA.INV
GAMMALN(number) The natural logarithm of the gamma function
GAMMALN.PRECISE(number) The natural logarithm of the gamma function
GAUSS(z) How likely a value lies between the mean and so many deviations
GEOMEAN(number1, [number2], …) The geometric mean
GROWTH(known y, [known x], [new x], [constant]) Goes on with an exponential curve through known points
HARMEAN(number1, [number2], …) The harmonic mean
HYPGEOM.DIST(sample successes, sample size, successes, population, cumulative) The hypergeometric distribution
HYPGEOMDIST(sample successes, sample size, successes, population) Older form of HYPGEOM.DIST
INTERCEPT(known y, known x) Where the line through known points meets the y axis
KURT(number1, [number2], …) How sharp the peak of the values is
LARGE(range, place) The greatest value, the second greatest, and so on
LINEST(known y, [known x], [constant], [statistics]) The straight line that fits known points best
LOGEST(known y, [known x], [constant], [statistics]) The exponential curve that fits known points best
LOGINV(probability, mean, deviation) Older form of LOGNORM.INV
LOGNORM.DIST(x, mean, deviation, cumulative) The lognormal distribution
LOGNORM.INV(probability, mean, deviation) The inverse of the lognormal distribution
LOGNORMDIST(x, mean, deviation) Older form of LOGNORM.DIST
MAX(number1, [number2], …) The greatest number
MAXA(value1, [value2], …) The greatest value; texts count as 0, TRUE as 1
MAXIFS(max range, range1, criteria1, [range2], [criteria2], …) The greatest of the cells that match conditions
MEDIAN(number1, [number2], …) The number in the middle
MIN(number1, [number2], …) The least number
MINA(value1, [value2], …) The least value; texts count as 0, TRUE as 1
MINIFS(min range, range1, criteria1, [range2], [criteria2], …) The least of the cells that match conditions
MODE(number1, [number2], …) Older form of MODE.SNGL
MODE.MULT(number1, [number2], …) All numbers that occur most often
MODE.SNGL(number1, [number2], …) The number that occurs most often
NEGBINOM.DIST(failures, successes, probability, cumulative) The negative binomial distribution
NEGBINOMDIST(failures, successes, probability) Older form of NEGBINOM.DIST
NORM.DIST(x, mean, deviation, cumulative) The normal distribution
NORM.INV(probability, mean, deviation) The inverse of the normal distribution
NORM.S.DIST(z, cumulative) The standard normal distribution
NORM.S.INV(probability) The inverse of the standard normal distribution
NORMDIST(x, mean, deviation, cumulative) Older form of NORM.DIST
NORMINV(probability, mean, deviation) Older form of NORM.INV
NORMSDIST(z) Older form of NORM.S.DIST
NORMSINV(probability) Older form of NORM.S.INV
PEARSON(values1, values2) How closely two sets of values are related, from −1 to 1
PERCENTILE(range, share) Older form of PERCENTILE.INC
PERCENTILE.EXC(range, share) The value below which a share of all lies, without 0 and 1
PERCENTILE.INC(range, share) The value below which a share of all lies, from 0 to 1
PERCENTRANK(range, value, [digits]) Older form of PERCENTRANK.INC
PERCENTRANK.EXC(range, value, [digits]) Which share of all lies below a value, without 0 and 1
PERCENTRANK.INC(range, value, [digits]) Which share of all lies below a value, from 0 to 1
PERMUT(number, chosen) In how many orders some of a number of things can be chosen
PERMUTATIONA(number, chosen) The same where things can be chosen again
PHI(x) The density of the standard normal distribution
POISSON(x, mean, cumulative) Older form of POISSON.DIST
POISSON.DIST(x, mean, cumulative) The Poisson distribution
PROB(values, probabilities, lower, [upper]) How likely values between two limits are
QUARTILE(range, quarter) Older form of QUARTILE.INC
QUARTILE.EXC(range, quarter) The value at a quarter of all, by shares without 0 and 1
QUARTILE.INC(range, quarter) The value at a quarter of all, by shares from 0 to 1
RANK(number, range, [order]) Older form of RANK.EQ
RANK.AVG(number, range, [order]) The place of a number among others; equal ones share their average place
RANK.EQ(number, range, [order]) The place of a number among others; equal ones share the first place
RSQ(known y, known x) How well a straight line fits known points, from 0 to 1
SKEW(number1, [number2], …) How uneven a sample lies around its mean
SKEW.P(number1, [number2], …) How uneven a whole population lies around its mean
SLOPE(known y, known x) How steep the line through known points is
SMALL(range, place) The least value, the second least, and so on
STANDARDIZE(x, mean, deviation) By how many deviations a value is off the mean
STDEV(number1, [number2], …) Older form of STDEV.S
STDEV.P(number1, [number2], …) The standard deviation of a whole population
STDEV.S(number1, [number2], …) The standard deviation, estimated from a sample
STDEVA(value1, [value2], …) The standard deviation of a sample; texts count as 0, TRUE as 1
STDEVP(number1, [number2], …) Older form of STDEV.P
STDEVPA(value1, [value2], …) The standard deviation of a whole population; texts count as 0, TRUE as 1
STEYX(known y, known x) The standard error of the line through known points
T.DIST(x, degrees, cumulative) Student’s distribution
T.DIST.2T(x, degrees) Both tails of Student’s distribution
T.DIST.RT(x, degrees) The right tail of Student’s distribution
T.INV(probability, degrees) The inverse of Student’s distribution
T.INV.2T(probability, degrees) The inverse of both tails of Student’s distribution
T.TEST(values1, values2, tails, kind) Tests whether two samples have the same mean
TDIST(x, degrees, tails) Older form of T.DIST.2T and T.DIST.RT
TINV(probability, degrees) Older form of T.INV.2T
TREND(known y, [known x], [new x], [constant]) Goes on with a straight line through known points
TRIMMEAN(range, share) The average without a share of the greatest and least values
TTEST(values1, values2, tails, kind) Older form of T.TEST
VAR(number1, [number2], …) Older form of VAR.S
VAR.P(number1, [number2], …) The variance of a whole population
VAR.S(number1, [number2], …) The variance, estimated from a sample
VARA(value1, [value2], …) The variance of a sample; texts count as 0, TRUE as 1
VARP(number1, [number2], …) Older form of VAR.P
VARPA(value1, [value2], …) The variance of a whole population; texts count as 0, TRUE as 1
WEIBULL(x, alpha, beta, cumulative) Older form of WEIBULL.DIST
WEIBULL.DIST(x, alpha, beta, cumulative) The Weibull distribution
Z.TEST(values, x, [deviation]) How likely a mean above that of the values is
ZTEST(values, x, [deviation]) Older form of Z.TEST
`,
  money: `
ACCRINT(issue, first interest, settlement, rate, par, frequency, [basis], [from issue]) The interest that a bond has earned since a date
ACCRINTM(issue, settlement, rate, [par], [basis]) The interest of a bond that pays it all at the end
AMORDEGRC(cost, purchased, first period, salvage, period, rate, [basis]) Depreciation by the French declining method
AMORLINC(cost, purchased, first period, salvage, period, rate, [basis]) Depreciation by the French linear method
COUPDAYBS(settlement, maturity, frequency, [basis]) Days from the last coupon to the settlement
COUPDAYS(settlement, maturity, frequency, [basis]) Days of the coupon period in which the settlement lies
COUPDAYSNC(settlement, maturity, frequency, [basis]) Days from the settlement to the next coupon
COUPNCD(settlement, maturity, frequency, [basis]) The date of the next coupon
COUPNUM(settlement, maturity, frequency, [basis]) How many coupons there are until maturity
COUPPCD(settlement, maturity, frequency, [basis]) The date of the last coupon before the settlement
CUMIPMT(rate, periods, present value, first, last, type) The interest of a loan between two periods
CUMPRINC(rate, periods, present value, first, last, type) What is paid off of a loan between two periods
DB(cost, salvage, life, period, [months]) Depreciation by a fixed rate of what is left
DDB(cost, salvage, life, period, [factor]) Depreciation by the double rate of what is left
DISC(settlement, maturity, price, redemption, [basis]) The discount rate of a security
DOLLARDE(price, fraction) Turns a price with a fraction into a decimal number
DOLLARFR(price, fraction) Turns a decimal price into one with a fraction
DURATION(settlement, maturity, coupon, yield, frequency, [basis]) The average time until a bond has paid
EFFECT(nominal rate, periods) The yearly rate with compound interest
FV(rate, periods, payment, [present value], [type]) What regular payments and interest come to
FVSCHEDULE(principal, rates) What a sum grows to at changing rates
INTRATE(settlement, maturity, investment, redemption, [basis]) The interest rate of a fully invested security
IPMT(rate, period, periods, present value, [future value], [type]) The interest in one payment of a loan
IRR(values, [guess]) The rate at which payments balance each other
ISPMT(rate, period, periods, present value) The interest in one payment of a loan that is paid off evenly
MDURATION(settlement, maturity, coupon, yield, frequency, [basis]) How much the price of a bond follows its yield
MIRR(values, finance rate, reinvestment rate) The rate of return with rates for debts and for gains
NOMINAL(effective rate, periods) The yearly rate without compound interest
NPER(rate, payment, present value, [future value], [type]) How many payments a loan or a savings plan takes
NPV(rate, value1, [value2], …) What later payments are worth today
ODDFPRICE(settlement, maturity, issue, first coupon, rate, yield, redemption, frequency, [basis]) The price of a bond with an odd first period
ODDFYIELD(settlement, maturity, issue, first coupon, rate, price, redemption, frequency, [basis]) The yield of a bond with an odd first period
ODDLPRICE(settlement, maturity, last interest, rate, yield, redemption, frequency, [basis]) The price of a bond with an odd last period
ODDLYIELD(settlement, maturity, last interest, rate, price, redemption, frequency, [basis]) The yield of a bond with an odd last period
PDURATION(rate, present value, future value) How many periods a sum takes to grow to another
PMT(rate, periods, present value, [future value], [type]) The regular payment for a loan
PPMT(rate, period, periods, present value, [future value], [type]) What one payment pays off of a loan
PRICE(settlement, maturity, rate, yield, redemption, frequency, [basis]) The price of a bond that pays interest regularly
PRICEDISC(settlement, maturity, discount, redemption, [basis]) The price of a discounted security
PRICEMAT(settlement, maturity, issue, rate, yield, [basis]) The price of a security that pays interest at maturity
PV(rate, periods, payment, [future value], [type]) What regular payments are worth today
RATE(periods, payment, present value, [future value], [type], [guess]) The interest rate of a loan or a savings plan
RECEIVED(settlement, maturity, investment, discount, [basis]) What a fully invested security pays at maturity
RRI(periods, present value, future value) The rate at which a sum grows to another
SLN(cost, salvage, life) Depreciation in equal parts
SYD(cost, salvage, life, period) Depreciation that grows less year by year
TBILLEQ(settlement, maturity, discount) The yield of a treasury bill as that of a bond
TBILLPRICE(settlement, maturity, discount) The price of a treasury bill
TBILLYIELD(settlement, maturity, price) The yield of a treasury bill
VDB(cost, salvage, life, first, last, [factor], [no switch]) Depreciation between two periods by a rate of what is left
XIRR(values, dates, [guess]) The rate at which payments on given days balance each other
XNPV(rate, values, dates) What payments on given days are worth on the first of them
YIELD(settlement, maturity, rate, price, redemption, frequency, [basis]) The yield of a bond that pays interest regularly
YIELDDISC(settlement, maturity, price, redemption, [basis]) The yield of a discounted security
YIELDMAT(settlement, maturity, issue, rate, price, [basis]) The yield of a security that pays interest at maturity
`,
  text: `
ARRAYTOTEXT(array, [format]) Writes all values of a range into one text
ASC(text) Turns full-width letters into half-width ones
BAHTTEXT(number) Writes a number as an amount of baht in Thai words
CHAR(number) The letter with a number
CLEAN(text) Takes out signs that can’t be printed
CODE(text) The number of the first letter
CONCAT(text1, [text2], …) Joins texts and ranges
CONCATENATE(text1, [text2], …) Joins texts
DBCS(text) Turns half-width letters into full-width ones
DOLLAR(number, [decimals]) Writes a number as an amount of money
ENCODEURL(text) Writes a text as a part of a web address
EXACT(text1, text2) Whether two texts are the same, letter case included
FIND(wanted, text, [start]) Where a text stands within another; letter case counts
FINDB(wanted, text, [start]) The same, counted in bytes
FIXED(number, [decimals], [no separators]) Writes a number with so many decimal places
JIS(text) Turns half-width letters into full-width ones
LEFT(text, [length]) The first letters of a text
LEFTB(text, [length]) The same, counted in bytes
LEN(text) How many letters a text has
LENB(text) How many bytes a text has
LOWER(text) Writes a text in small letters
MID(text, start, length) Letters from the middle of a text
MIDB(text, start, length) The same, counted in bytes
NUMBERVALUE(text, [decimal sign], [separator]) Turns a text into a number, with the signs that it uses
PHONETIC(reference) How a Japanese text is pronounced
PROPER(text) Begins each word with a capital letter
REPLACE(text, start, length, new text) Puts another text in the place of some letters
REPLACEB(text, start, length, new text) The same, counted in bytes
REPT(text, times) Repeats a text
RIGHT(text, [length]) The last letters of a text
RIGHTB(text, [length]) The same, counted in bytes
SEARCH(wanted, text, [start]) Where a text stands within another, whatever the letter case
SEARCHB(wanted, text, [start]) The same, counted in bytes
SUBSTITUTE(text, old text, new text, [which]) Replaces a text by another wherever it stands
T(value) The value if it is a text, else nothing
TEXT(value, format) Writes a number in a format such as "0.00"
TEXTAFTER(text, delimiter, [which], [letter case], [end counts], [if not found]) What stands behind a sign or a word
TEXTBEFORE(text, delimiter, [which], [letter case], [end counts], [if not found]) What stands before a sign or a word
TEXTJOIN(delimiter, ignore empty, text1, [text2], …) Joins texts with a sign between them
TEXTSPLIT(text, column delimiter, [row delimiter], [ignore empty], [letter case], [filler]) Splits a text into cells
TRIM(text) Takes out blanks but for one between words
UNICHAR(number) The sign with a Unicode number
UNICODE(text) The Unicode number of the first sign
UPPER(text) Writes a text in capital letters
USDOLLAR(number, [decimals]) Writes a number as an amount of dollars
VALUE(text) The number that a text shows
VALUETOTEXT(value, [format]) Writes a value as a text
YEN(number, [decimals]) Writes a number as an amount of yen
`,
  dates: `
DATE(year, month, day) The date of a year, a month and a day
DATEDIF(start, end, unit) The whole years "Y", months "M" or days "D" between two dates
DATEVALUE(text) The date that a text shows
DAY(date) The day of the month
DAYS(end, start) The days between two dates
DAYS360(start, end, [European]) The days between two dates if all months have 30
EDATE(start, months) The same day some months later or earlier
EOMONTH(start, months) The last day of a month some months later or earlier
HOUR(time) The hour
ISOWEEKNUM(date) The number of the week by the international standard
MINUTE(time) The minute
MONTH(date) The month, from 1 to 12
NETWORKDAYS(start, end, [holidays]) How many working days lie between two dates
NETWORKDAYS.INTL(start, end, [weekend], [holidays]) The same, with a weekend of your own
NOW() The date and the time now
SECOND(time) The second
TIME(hour, minute, second) The time of an hour, a minute and a second
TIMEVALUE(text) The time that a text shows
TODAY() Today’s date
WEEKDAY(date, [first day]) The day of the week as a number
WEEKNUM(date, [first day]) The number of the week in the year
WORKDAY(start, days, [holidays]) The date some working days later or earlier
WORKDAY.INTL(start, days, [weekend], [holidays]) The same, with a weekend of your own
YEAR(date) The year
YEARFRAC(start, end, [basis]) The time between two dates in years
`,
  lookup: `
ADDRESS(row, column, [absolute], [A1 style], [sheet]) The name of a cell as a text
AREAS(reference) How many ranges a reference has
CHOOSE(place, value1, [value2], …) One of several values by its place
CHOOSECOLS(array, column1, [column2], …) Some columns of a range
CHOOSEROWS(array, row1, [row2], …) Some rows of a range
COLUMN([reference]) The number of a column
COLUMNS(array) How many columns a range has
DROP(array, rows, [columns]) A range without its first or, by negative numbers, last rows
EXPAND(array, rows, [columns], [filler]) A range made larger
FILTER(array, include, [if empty]) The rows or columns for which a condition is true
FORMULATEXT(reference) The formula of a cell as a text
GETPIVOTDATA(value name, pivot table, [field1], [item1], …) A value that a pivot table shows
HLOOKUP(value, table, row, [nearest]) Looks in the first row, and gives the value of another row below it
HSTACK(array1, [array2], …) Puts ranges side by side
HYPERLINK(address, [shown text]) A link to a web page or a place
INDEX(array, row, [column], [area]) The cell of a range in a row and a column
INDIRECT(text, [A1 style]) The cells that a text names
LOOKUP(value, searched, [results]) Looks in a sorted row or column, and gives the value at the same place of another
MATCH(value, searched, [match]) The place of a value in a row or column
OFFSET(reference, rows, columns, [height], [width]) Cells at a distance from others
ROW([reference]) The number of a row
ROWS(array) How many rows a range has
SORT(array, [sort index], [order], [by column]) A range in order
SORTBY(array, by1, [order1], …) A range in the order of other ranges
TAKE(array, rows, [columns]) The first or, by negative numbers, last rows of a range
TOCOL(array, [ignore], [by column]) A range as one column
TOROW(array, [ignore], [by column]) A range as one row
TRANSPOSE(array) Turns rows into columns
UNIQUE(array, [by column], [only once]) The values of a range, each once
VLOOKUP(value, table, column, [nearest]) Looks in the first column, and gives the value of another column beside it
VSTACK(array1, [array2], …) Puts ranges below each other
WRAPCOLS(list, length, [filler]) Breaks a row or column into columns
WRAPROWS(list, length, [filler]) Breaks a row or column into rows
XLOOKUP(value, searched, results, [if not found], [match], [order]) Looks for a value in a range, and gives what stands at the same place of another
XMATCH(value, searched, [match], [order]) The place of a value in a range
`,
  logic: `
AND(condition1, [condition2], …) Whether all conditions are true
BYCOL(array, function) Works out a function for each column
BYROW(array, function) Works out a function for each row
FALSE() The value FALSE
IF(condition, if true, [if false]) One value if a condition is true, another if it is not
IFERROR(value, if error) The value or, in place of an error, another
IFNA(value, if missing) The value or, in place of #N/A, another
IFS(condition1, value1, [condition2], [value2], …) The value behind the first condition that is true
LAMBDA(calculation or name1, [calculation or name2], …) A function of your own: the names of its values, then what it works out
LET(name1, value1, calculation or name2, [value2], …) Gives names to values, and uses them in a calculation
MAKEARRAY(rows, columns, function) Works out each cell of a range by its row and column
MAP(array1, function or array2, …) Works out a function for each cell
NOT(condition) TRUE for FALSE, and FALSE for TRUE
OR(condition1, [condition2], …) Whether one condition is true
REDUCE(start, array, function) Takes all cells together into one value
SCAN(start, array, function) Takes cell after cell together, and keeps each step
SWITCH(value, case1, result1, [case2], [result2], …) The result behind the case that equals a value; a last one is for all others
TRUE() The value TRUE
XOR(condition1, [condition2], …) Whether an odd number of conditions is true
`,
  information: `
CELL(what, [reference]) The place, the format or the content of a cell
ERROR.TYPE(error) The number of an error
INFO(what) Something about this program
ISBLANK(value) Whether a cell is empty
ISERR(value) Whether a value is an error other than #N/A
ISERROR(value) Whether a value is an error
ISEVEN(number) Whether a number is even
ISFORMULA(reference) Whether a cell has a formula
ISLOGICAL(value) Whether a value is TRUE or FALSE
ISNA(value) Whether a value is #N/A
ISNONTEXT(value) Whether a value is no text
ISNUMBER(value) Whether a value is a number
ISODD(number) Whether a number is odd
ISOMITTED(argument) Whether a value of a function of your own was left out
ISREF(value) Whether something names cells
ISTEXT(value) Whether a value is a text
N(value) The value as a number
NA() The error #N/A, for what isn’t known
SHEET([value]) The number of a sheet
SHEETS([reference]) How many sheets there are
TYPE(value) The kind of a value as a number
`,
  engineering: `
BESSELI(x, order) The modified Bessel function of the first kind
BESSELJ(x, order) The Bessel function of the first kind
BESSELK(x, order) The modified Bessel function of the second kind
BESSELY(x, order) The Bessel function of the second kind
BIN2DEC(number) A binary number as a decimal one
BIN2HEX(number, [length]) A binary number as a hexadecimal one
BIN2OCT(number, [length]) A binary number as an octal one
BITAND(number1, number2) The bits that both numbers have
BITLSHIFT(number, places) Moves the bits of a number to the left
BITOR(number1, number2) The bits that one of two numbers has
BITRSHIFT(number, places) Moves the bits of a number to the right
BITXOR(number1, number2) The bits that only one of two numbers has
COMPLEX(real, imaginary, [letter]) A complex number
CONVERT(number, from, to) Turns one unit into another, such as "kg" into "lbm"
DEC2BIN(number, [length]) A decimal number as a binary one
DEC2HEX(number, [length]) A decimal number as a hexadecimal one
DEC2OCT(number, [length]) A decimal number as an octal one
DELTA(number1, [number2]) 1 if two numbers are equal, else 0
ERF(lower, [upper]) The error function between two limits
ERF.PRECISE(x) The error function from 0 on
ERFC(x) What the error function lacks to 1
ERFC.PRECISE(x) What the error function lacks to 1
GESTEP(number, [step]) 1 if a number reaches another, else 0
HEX2BIN(number, [length]) A hexadecimal number as a binary one
HEX2DEC(number) A hexadecimal number as a decimal one
HEX2OCT(number, [length]) A hexadecimal number as an octal one
IMABS(number) The distance of a complex number from 0
IMAGINARY(number) The imaginary part of a complex number
IMARGUMENT(number) The angle of a complex number, in radians
IMCONJUGATE(number) The conjugate of a complex number
IMCOS(number) The cosine of a complex number
IMCOSH(number) The hyperbolic cosine of a complex number
IMCOT(number) The cotangent of a complex number
IMCSC(number) The cosecant of a complex number
IMCSCH(number) The hyperbolic cosecant of a complex number
IMDIV(number1, number2) Divides complex numbers
IMEXP(number) The number e to a complex power
IMLN(number) The natural logarithm of a complex number
IMLOG10(number) The logarithm of a complex number to the base 10
IMLOG2(number) The logarithm of a complex number to the base 2
IMPOWER(number, power) A complex number to a power
IMPRODUCT(number1, [number2], …) Multiplies complex numbers
IMREAL(number) The real part of a complex number
IMSEC(number) The secant of a complex number
IMSECH(number) The hyperbolic secant of a complex number
IMSIN(number) The sine of a complex number
IMSINH(number) The hyperbolic sine of a complex number
IMSQRT(number) The square root of a complex number
IMSUB(number1, number2) Takes a complex number from another
IMSUM(number1, [number2], …) Adds complex numbers
IMTAN(number) The tangent of a complex number
OCT2BIN(number, [length]) An octal number as a binary one
OCT2DEC(number) An octal number as a decimal one
OCT2HEX(number, [length]) An octal number as a hexadecimal one
`,
  databases: `
DAVERAGE(database, field, criteria) The average of a column, over the rows that match
DCOUNT(database, field, criteria) Counts the numbers of a column, over the rows that match
DCOUNTA(database, field, criteria) Counts the filled cells of a column, over the rows that match
DGET(database, field, criteria) The value of a column in the one row that matches
DMAX(database, field, criteria) The greatest number of a column, over the rows that match
DMIN(database, field, criteria) The least number of a column, over the rows that match
DPRODUCT(database, field, criteria) Multiplies the numbers of a column, over the rows that match
DSTDEV(database, field, criteria) The standard deviation of a sample, over the rows that match
DSTDEVP(database, field, criteria) The standard deviation of a whole population, over the rows that match
DSUM(database, field, criteria) Adds the numbers of a column, over the rows that match
DVAR(database, field, criteria) The variance of a sample, over the rows that match
DVARP(database, field, criteria) The variance of a whole population, over the rows that match
`,
} as const;
