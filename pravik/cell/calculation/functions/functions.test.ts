import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { setFormulaEngine } from '../../sheet/cells/formulaServices.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { startCalculation } from '../Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

// People, ages and wages: A1:C5 with their headings; the conditions of a database function stand in E1:E2.
const data = {
  ...{ A1: 'Name', A2: 'Ann', A3: 'Ben', A4: 'Cy', A5: 'Ann' },
  ...{ B1: 'Age', B2: '30', B3: '40', B4: '50', B5: '60' },
  ...{ C1: 'Wage', C2: '10', C3: '20', C4: '30', C5: '40', E1: 'Name', E2: 'Ann' },
  // A text of digits, an empty text, dates, a long code.
  ...{ F1: "'005", F2: '=""', F3: '1/15/2020', F4: '2/15/2020', F5: "'12345678901234567890" },
  // More digits than a cell can show.
  F6: '=0.1+0.2',
  // Codes that are numbers elsewhere, and such a number.
  ...{ J1: 'Size', J2: "'1,1", J3: "'1,10", J4: '1.1', J5: "'10 eur" },
  // A total within something else.
  H1: '=ROUND(SUBTOTAL(9,C2:C5),0)',
  // A condition for the first row of the people.
  ...{ I1: 'Rich', I2: '=C2>AVERAGE(C$2:C$5)' },
};

test.each<[string, string | number]>([
  // Published values, or ones that follow from the definition.
  ['NORM.DIST(1.96,0,1,TRUE)', 0.9750021048517795],
  ['NORM.S.INV(0.975)', 1.959963984540054],
  ['T.DIST.2T(2.228138852,10)', 0.05],
  ['CHISQ.INV.RT(0.05,10)', 18.307038053275146],
  ['BINOM.DIST(3,10,0.5,FALSE)', 0.1171875],
  ['POISSON.DIST(2,3,TRUE)', 0.42319008112684353],
  ['CONFIDENCE.NORM(0.05,2.5,50)', 0.6929519121748399],
  ['SLOPE(C2:C5,B2:B5)', 1],
  ['PERCENTILE.EXC(C2:C5,0.25)', 12.5],
  ['FORECAST.LINEAR(70,C2:C5,B2:B5)', 50],
  ['PRICE("2008-02-15","2017-11-15",0.0575,0.065,100,2,0)', 94.63436162132213],
  ['DURATION("2018-07-01","2048-01-01",0.08,0.09,2,1)', 10.919145281591925],
  ['DOLLARDE(1.02,16)', 1.125],
  [
    'TEXT(1234.5,"# ##0,00")&TEXT(1234.5,"#.##0,0 ""0,00""")&TEXT(0.081,"0,0%")&TEXT(1.5,"0,00")',
    '1,234.501,234.5 0,008.1%1.50',
  ],
  ['TEXT(1234.5,"#,0")&TEXT(1234.5,"#,##0.00")&TEXT(1234.5,"0,000")', '1,2351,234.501,235'],
  ['DOLLAR(-1234.567,1)', '($1,234.6)'],
  ['DEC2HEX(-54)', 'FFFFFFFFCA'],
  ['HEX2DEC("FFFFFFFF5B")', -165],
  ['IMPRODUCT("3+4i","5-3i")', '27+11i'],
  ['CONVERT(68,"F","C")', 20],
  ['CONVERT(1,"m","kg")', '#N/A'],
  ['BESSELJ(1.9,2)', 0.3299257276914317],
  ['MDETERM({3,6,1;1,1,0;3,10,2})', 1],
  ['SUM(MMULT({1,3;7,2},{2,0;0,2}))', 26],
  ['SUM(0.1,0.2,-0.3)&SUM({0.1;0.2;-0.3})&SUMPRODUCT({0.1;0.2;-0.3})', '000'],
  ['MINVERSE({1,2;2,4})', '#NUM!'],
  // Samples without a number.
  ['SUMXMY2(A2:A5,B2:B5)', '#DIV/0!'],
  ['AVEDEV(A2:A5)', '#NUM!'],
  ['DEVSQ(A2:A5)', '#NUM!'],
  ['MODE("1",1,1)', '#VALUE!'],
  ['ROMAN(499)', 'CDXCIX'],
  ['ARABIC("CDXCIX")', 499],
  ['CEILING.MATH(-5.5,2,1)', -6],
  ['AGGREGATE(9,6,C2:C5)', 100],
  ['AGGREGATE(9,6,#REF!)', '#REF!'],
  ['SHEETS(#REF!)', '#REF!'],
  ['DSUM(A1:C5,"Wage",E1:E2)', 50],
  ['DGET(A1:C5,"Wage",E1:E2)', '#NUM!'],
  ['DCOUNT(A1:C5,"Wage",E1:E2)', 2],
  ['DCOUNT(A1:C5,0,E1:E2)', 2],
  ['DCOUNTA(A1:C5,0,E1:E2)', 2],
  ['DCOUNTA(A1:C5,"Wages",E1:E2)', '#VALUE!'],
  ['SUM(FILTER(C2:C5,B2:B5>35))', 90],
  ['TEXTJOIN("-",TRUE,SORT(UNIQUE(A2:A5),,-1))', 'Cy-Ben-Ann'],
  ['SUM(SEQUENCE(3,2,0,5))', 75],
  ['TEXTJOIN(",",FALSE,TEXTSPLIT("a-b--c","-",,TRUE))', 'a,b,c'],
  ['TEXTJOIN(",",FALSE,TEXTSPLIT("İPLİKxİPEK","X",,,1))', 'İPLİK,İPEK'],
  ['TEXTBEFORE("İZMİR x B"," X ",,1)&LEN(LOWER("İZ"))', 'İZMİR2'],
  ['TEXTAFTER("one two two","two",-1)', ''],
  ['PROPER("rene\u0301e o\'neil")', "Rene\u0301e O'Neil"],
  ['LEFT("😀b",1)&RIGHT("a😀",LEN("a😀")-1)', '😀😀'],
  ['MID("a😀b",SEARCH("?b","a😀b"),1)&REPLACE("😀b",1,1,"c")', '😀cb'],
  ['SEARCH("??","😀")', '#VALUE!'],
  ['AMORDEGRC(2400,39679,39813,300,1,0.15,1)', 776],
  ['AMORDEGRC(2400,39679,39813,300,1,0.5,1)', '#NUM!'],
  ['LET(x,2,y,x*3,x+y)', 8],
  ['REDUCE(0,C2:C5,LAMBDA(a,b,a+b*b))', 3000],
  ['LAMBDA(x,x+1)(4)', 5],
  ['SUM(BYROW(B2:C5,LAMBDA(row,MAX(row))))', 180],
  ['LAMBDA(x,x)', '#CALC!'],
  // Searches: their ends, patterns, directions, and places outside.
  ['VLOOKUP("B?n",A2:B5,2,FALSE)', 40],
  ['VLOOKUP("Ben",A2:B5,3,FALSE)', '#REF!'],
  ['VLOOKUP("Ben",CHOOSE({1,2},A2:A5,C2:C5),2,FALSE)', 20],
  ['LOOKUP(2,1/(A:A="Ann"),C:C)', 40],
  ['XLOOKUP("Ann",A2:A5,C2:C5,,0,-1)', 40],
  ['XLOOKUP("B*",A2:A5,C2:C5,"none")', 'none'],
  ['XLOOKUP("B*",A2:A5,C2:C5,"none",2)', 20],
  ['XLOOKUP(45,B2:B5,C2:C5,,1)', 30],
  ['SUM(XLOOKUP("Ann",A2:A5,C2:C5):XLOOKUP("Cy",A2:A5,C2:C5))', 60],
  ['INDEX((A1:A2,B1:C3),3,2,2)', 20],
  ['INDIRECT("R3C2",FALSE)', 40],
  ['INDIRECT("nothing")', '#REF!'],
  // Each of several places is looked through by itself.
  ['SUMPRODUCT(SUMIF(INDIRECT({"A2:A4";"A4:A5"}),"Ann",INDIRECT({"C2:C4";"C4:C5"})))', 50],
  ['MAX(COUNTIF(INDIRECT({"A2:A5","A3:A4"}),"Ann"))', 2],
  ['SUMPRODUCT(SUBTOTAL(109,OFFSET(C2,ROW(C2:C5)-ROW(C2),0)),--(A2:A5="Ann"))', 50],
  ['SUM(INDIRECT({"C2";"nothing"}))', '#REF!'],
  ['IFNA(VLOOKUP(1/0,A2:C5,3,FALSE),"new")', '#DIV/0!'],
  ['SUM(OFFSET(C5,0,0,-3,1))', 90],
  ['COUNTIF(A2:A5,"~A*")', 2],
  ['ADDRESS(2,3,2,FALSE,"My sheet")', "'My sheet'!R2C[3]"],
  ['TEXTJOIN("-",TRUE,UNIQUE(A2:A5,FALSE,TRUE))', 'Ben-Cy'],
  ['TEXTJOIN("-",TRUE,SORT(A2:B5,{1,2},{1,-1}))', 'Ann-60-Ann-30-Ben-40-Cy-50'],
  // Many values where one is meant.
  ['SUMPRODUCT(1/COUNTIF(A2:A5,A2:A5))', 3],
  ['SUM(SUMIFS(C2:C5,A2:A5,{"Ann","Ben"}))', 70],
  ['SUM(LARGE(C2:C5,{1,2}))', 70],
  ['SUM(IFERROR({1,"x",3}*1,0))', 4],
  ['SUM(SWITCH(A2:A5,"Ann",1,"Ben",5,0))', 7],
  ['SUM(ROW(1:3))', 6],
  // Empty cells behind the last value.
  ['SUMPRODUCT(--(A1:A100=""))', 95],
  ['SUMPRODUCT(--(A:A="Ann"),C:C)', 50],
  ['SUMPRODUCT(--ISBLANK(A:A))', 1_048_571],
  ['COUNTIFS(A1:A100,"",B1:B100,"")', 95],
  ['COLUMNS(TRANSPOSE(A1:A100))', 100],
  // Conditions: dates and numbers as people write them, and lists of another size.
  ['COUNTIF(F1:F4,">1/31/2020")', 1],
  ['COUNTIF(F1:F4,5)', 1],
  ['COUNTIF(F1:F4,"5")&COUNTIF(C2:C5,">=٢٠")', '13'],
  ['COUNTIF(F6,0.3)&COUNTIF(F6,"=0.3")&COUNTIF(F6,"<>0.3")&MATCH(0.3,F6,0)', '1101'],
  ['ROWS(UNIQUE({0.3;0.1}+{0;0.2}))', 1],
  // So do places among others, for which equal marks are equal.
  ['RANK(0.3,F6)&RANK.AVG(0.3,F6)&PERCENTRANK(F6,0.3)&SUM(FREQUENCY(F6,0.3)*{1;9})', '1111'],
  ['MODE({0.3;0.1;0.5}+{0;0.2;0})', 0.3],
  ['COUNTIF(J1:J4,"1,10")&COUNTIF(J1:J4,"<=1,10")&COUNTIF(J1:J4,">1,10")&COUNTIF(J5,"10 EUR")', '2301'],
  // The same in a list that is long enough to be indexed.
  ['SUM(COUNTIF(F1:F60,{0.3,0.4}))&SUM(MATCH({0.3,0.3},F1:F60,0))', '112'],
  ['COUNTIF(F5,"12345678901234567890")-COUNTIF(F5,"12345678901234567891")', 1],
  ['SUMIFS(C2:C5,A2:A5,"ann",B2:B5,">30")', 40],
  ['RANK(20,C2:C5)*10+RANK(20,C2:C5,1)', 32],
  ['RANK(25,C2:C5)', '#N/A'],
  ['SUMIFS(C2:C5,A2:A4,"Ann")', '#VALUE!'],
  ['SUMPRODUCT(B2:B5,C2:C4)', '#VALUE!'],
  // Arguments that are left out, and those for which there is no answer.
  ['AVERAGE(1,)', 0.5],
  ['COUNT("",1,"2","x",TRUE)', 3],
  ['AND(A1:A2)', '#VALUE!'],
  ['SUBTOTAL(107,C2:C5)', 12.909944487358056],
  ['0^0', '#NUM!'],
  ['0^-1', '#DIV/0!'],
  ['CEILING(2.5,-2)', '#NUM!'],
  ['FLOOR(2.5,0)', '#DIV/0!'],
  ['GCD(5.9,10)', 5],
  ['CODE(CHAR(128))', 128],
  ['CHAR(256)', '#VALUE!'],
  ['TEXTJOIN({",",";"},TRUE,"a","b","c")', 'a,b;c'],
  ['DAYS360("2023-02-28","2023-03-31")', 31],
  ['DAYS360("2023-03-31","2023-02-28",TRUE)', -32],
  ['DATEDIF("2001-06-01","2002-08-15","yd")', 75],
  ['WEEKNUM("2021-01-01",21)', 53],
  ['TIME(-1,0,0)', '#NUM!'],
  // Empty cells: 0 among what a formula has made, nothing in cells or in a text.
  ['MIN(IF(B2:B6<>1,C2:C6))', '0'],
  ['AVERAGE(C2:C5001*1)', 0.02],
  ['COUNT(C2:C5001*1)', 5000],
  ['AND(C2:C5000<>"")', 'FALSE'],
  ['XOR(C6:C5000="")', 'TRUE'],
  ['MATCH(FALSE,A1:A5000<>"",0)', 6],
  ['ROWS(C2:C5001*1)', 5000],
  ['AVERAGE(TAKE(C2:C9,5))', 25],
  ['SUM(BYROW(C2:C6,LAMBDA(row,COUNT(row))))', 4],
  ['VLOOKUP("Ann",A2:D5,4,FALSE)&"!"', '!'],
  ['TEXT(A9,"0.0")', '0.0'],
  ['TEXT(1/3,"General")', '0.333333333'],
  ['TEXT(TRUE,";;;-@-")', '-TRUE-'],
  ['AND("1",1)', 'TRUE'],
  ['AND(A2,"1")', '#VALUE!'],
  ['IFERROR(__xludf.DUMMYFUNCTION("IMAGE(A1)"),7)', 7],
  ['SUM(COUNTIF(F2,{"<=",">="}))', '0'],
  // Fifteen digits of both are the same.
  ['10-10.7142857142856+100.714285714286>100', 'FALSE'],
  ['AND(,TRUE)', 'FALSE'],
  ['MMULT(B5:C6,B5:C6)', '#VALUE!'],
  // A comma with nothing behind it means 0, where a missing argument means something else.
  ['VLOOKUP("Bob",A2:C5,3,)', '#N/A'],
  ['MATCH(45,B2:B5,)', '#N/A'],
  ['INDIRECT("R3C2",)', 40],
  ['COUNTA(C2:C5,)', 5],
  ['ADDRESS(1,1,,,"S")', 'S!$A$1'],
  // Many values, whatever asks for them.
  ['SUM(IF(ISNUMBER(A1:C5),A1:C5))', 280],
  ['SUM(LET(x,A1:C5,IF(ISNUMBER(x),x)))', 280],
  ['SUM(BYROW(B2:C5,LAMBDA(row,SUM(row*2))))', 560],
  ['SUM(BYROW(B2:C5,MAX))', 180],
  ['SUM(VLOOKUP("Ben",A2:C5,{2,3},FALSE))', 60],
  ['SUM(FILTER({1,2,3},{1,0,1}))', 4],
  ['FILTER(C2:C5,B2:B4>0)', '#VALUE!'],
  // Parts of cells are cells.
  ['SUM(MAP(C2:C5,LAMBDA(one,ROW(one))))', 14],
  ['SUM(C2:TAKE(C2:C5,-2))', 100],
  ['SUBTOTAL(9,C2:C5,H1)', 100],
  // Functions that a formula makes say which arguments they need.
  ['LAMBDA(x,y,x)(1)', '#VALUE!'],
  ['LAMBDA(x,[y],ISOMITTED(y))(1)', 'TRUE'],
  ['NETWORKDAYS.INTL("2006-01-01","2006-02-01",7,{"2006/1/2","2006/1/16"})', 22],
  ['CORREL({1,2},{1,2,3})', '#N/A'],
  ['CORREL({1,1},{1,2})', '#DIV/0!'],
  ['PPMT(0.1,4,3,8000)', '#NUM!'],
  ['DSUM(A1:C5,"Wage",I1:I2)', 70],
  // Rates far from what they are guessed to be.
  ['IRR({-1000,10})', -0.99],
  ['RATE(12,PMT(0.5,12,1000),1000)', 0.5],
  ['ROUND(RATE(12,-100,1200),12)', '0'],
  ['IRR({100,200})', '#NUM!'],
  ['TEXTAFTER("abc","")', 'abc'],
  ['TEXTAFTER("abc","",-1)', ''],
  ['TEXT(-0.5,"h:mm")', '#VALUE!'],
  ['UNICHAR(55296)', '#N/A'],
  // Densities, far places and many periods, from closed forms and longer arithmetic.
  ['F.DIST(1,1,1,FALSE)', 0.15915494309189535],
  ['T.DIST(1,100000,FALSE)', 0.2419695146705618],
  ['BESSELY(1000,1)', -0.024784331292351778],
  ['BESSELJ(24.9,100)', 7.504343213823952e-50],
  ['BESSELK(50,20)', 1.7061483797220352e-21],
  ['IPMT(0.1,360,360,1000,-200)', -27.272727272727273],
  ['PMT(0.0000001,1,1000,-200)', -800.0001],
  ['YEARFRAC("2023-02-28","2023-03-31",0)', 31 / 360],
  ['PRICEMAT("2019-01-16","2020-06-03","2018-08-06",0.0575,0.065,1)', 98.83819037293776],
  // Amounts and dates without an end.
  ['BINOM.INV(1E300,0.5,0.5)', '#NUM!'],
  ['ACCRINTM(40000,1E300,0.1,1000,1)', '#NUM!'],
  ['ODDLPRICE(39485,39614,39370,0.0375,0.0405,100,1E300,1)', '#NUM!'],
  ['YEAR(3000000)', '#NUM!'],
  ['COLUMNS(WRAPROWS({1,2,3},9999999))', 3],
  ['FIXED(1,1000000)', '#VALUE!'],
  ['FORECAST.ETS.CONFINT(1E300,C2:C5,B2:B5)', '#NUM!'],
  ['Z.TEST(1,1,0)', '#NUM!'],
  // Errors in arguments that make no difference, one of several cells, letters of half width.
  ['CEILING.MATH(1,2,NA())', '#N/A'],
  ['IMSUB(A9,"2")', '-2'],
  ['T(A2:B3)', 'Ann'],
  ['SUM(INDEX(C2:C5,N(IF(1,{1,3}))))', 40],
  ['TYPE(A1:A2)', 64],
  ['MATCH(40,A1:C5,0)', '#N/A'],
  // What is a date already is no text with one.
  ['IF(ISERROR(DATEVALUE(F3)),"date","text")', 'date'],
  ['CELL("format",F3)&CELL("format",B2)', 'D4G'],
  ['INFO("system")&INFO("release")', 'pcdos16.0'],
  ['INFO("directory")', '#N/A'],
  ['TEXTJOIN("/",TRUE,XLOOKUP({"Ben";"Cy"},A2:A5,B2:C5))', '40/50'],
  ['ASC("ガギ パー。Ａ")', 'ｶﾞｷﾞ ﾊﾟｰ｡A'],
  ['BAHTTEXT(-1234567.5)', 'ลบหนึ่งล้านสองแสนสามหมื่นสี่พันห้าร้อยหกสิบเจ็ดบาทห้าสิบสตางค์'],
  ['BAHTTEXT(1E12+1)&BAHTTEXT(0.25)&BAHTTEXT(0)', 'หนึ่งล้านล้านหนึ่งบาทถ้วนยี่สิบห้าสตางค์ศูนย์บาทถ้วน'],
  ['JIS("ｴｸｾﾙ ﾊﾟ")', 'エクセル　パ'],
  ['1/3E7&""', '3.33333333333333E-08'],
  // The 29 February of 1900, and what is no number, date or choice.
  ['EOMONTH(32,0)&"/"&EDATE(31,1)', '60/60'],
  ['ISEVEN(TRUE)', '#VALUE!'],
  ['DATEVALUE("10")', '#VALUE!'],
  ['TEXTJOIN(",",,"a","","b")', 'a,b'],
  ['NUMBERVALUE(5.5,",",".")', 55],
])('=%s is %s', (formula, expected) => {
  const { ws } = makeWorkbook(data);
  let shown = '';
  ws.getRange2('G1')!._foreach((cell) => {
    cell.setValue(`=${formula}`);
    shown = cell.getValueWithoutFormat();
  });
  if (typeof expected === 'string') expect(shown).toBe(expected);
  else expect(Number(shown) / (expected || 1)).toBeCloseTo(1, 8);
});

test('a formula finds the name of its sheet behind that of the file, also in the cell that it asks for', () => {
  const { workbook, ws } = makeWorkbook();
  Object.defineProperty(workbook, 'title', { value: 'Sales.xlsx' });
  const name = 'CELL("filename",A1)';
  ws.getRange2('A1')!._foreach((cell) => {
    cell.setValue(`=${name}&"/"&MID(${name},FIND("]",${name})+1,31)`);
    expect(cell.getValueWithoutFormat()).toBe(`[Sales.xlsx]${ws.getName()}/${ws.getName()}`);
  });
});

test.each([
  ['', 'サトウ ユキ様'],
  ['type="Hiragana"', 'さとう ゆき様'],
  ['type="halfwidthKatakana"', 'ｻﾄｳ ﾕｷ様'],
])('names are read aloud as their file says, %s', (kind, expected) => {
  const { workbook, ws } = makeWorkbook({ A1: '佐藤 由紀様' });
  const guides = '<rPh sb="0" eb="2"><t>サトウ</t></rPh><rPh sb="3" eb="5"><t>ユキ</t></rPh>';
  workbook.sharedStrings.readings.set('佐藤 由紀様', `${guides}<phoneticPr fontId="0" ${kind}/>`);
  ws.getRange2('B1')!._foreach((cell) => {
    cell.setValue('=PHONETIC(A1)');
    expect(cell.getValue()).toBe(expected);
  });
});

test('formulas know from when days count, also when that is taken back', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '1/5/2026' });
  const day = ws.getRange2('B1')!;
  day._foreach((cell) => cell.setValue('=TEXT(A1,"yyyy")&YEAR(DATE(2026,1,5))'));
  const shown = (): string => {
    workbook.sortDependency();
    return day.getValue();
  };
  try {
    expect(shown()).toBe('20262026');
    history.Create_NewPoint();
    workbook.setDate1904(true, true);
    expect(shown()).toBe('20302026');
    history.Undo();
    expect(shown()).toBe('20262026');
    history.Redo();
    expect(shown()).toBe('20302026');
  } finally {
    workbook.setDate1904(false);
  }
});

test('weekends are the same days where dates count from 1904', () => {
  const { workbook, ws } = makeWorkbook();
  try {
    workbook.setDate1904(true);
    ws.getRange2('A1')!._foreach((cell) => {
      cell.setValue('=NETWORKDAYS("2020-01-01","2020-01-31")&TEXT(WORKDAY("2020-01-03",1)," dddd")');
      expect(cell.getValue()).toBe('23 Monday');
    });
  } finally {
    workbook.setDate1904(false);
  }
});
