/*
 * Checks the layers that read XML: the pull reader, the decoding of entities, and the two parsers
 * that report to callbacks. Most samples are small and awkward, with cut off text, undeclared
 * prefixes or wrongly closed elements. Others are huge, to show that neither deep nesting nor a
 * mass of ampersands brings the readers down.
 */
import { expect, test } from 'vitest';
import { EasySAXParser } from './EasySAXParser.ts';
import { decodeXml } from './entities.ts';
import { type ParseContext, SaxParserBase } from './SaxParserBase.ts';
import { EasySAXEvent, StaxParser } from './StaxParser.ts';

/**
 * Holds what a careless reader trips over: a byte order mark, an entity that refers to itself, ">"
 * inside quotes and in a comment, spaces around "=" and a line break between attributes.
 */
const sample = `\ufeff<?xml version="1.0"?>
<!DOCTYPE w [<!ENTITY bomb "x&bomb;">]>
<w:body xmlns:w='urn:w' note = "a > b 'c'"
  w:id="7"><!-- <no> --><w:p/><w:p><w:r><w:t xml:space="preserve"> A &amp; B </w:t></w:r><![CDATA[<&>]]></w:p>
<w:sectPr  /></w:body>`;

test('a reader takes attributes, children and text on request', () => {
  const reader = new StaxParser(sample);
  expect(reader.ReadNextNode()).toBe(true);
  expect(reader.GetNameNoNS()).toBe('body');
  expect(reader.IsEmptyNode()).toBe(false);
  expect(reader.GetAttribute('w:id')).toBe('7');
  // The namespace declaration counts as an attribute, and without its prefix its name is "w".
  // Asking for one attribute or for the count does not move the reader, so the loop below still
  // gets all three.
  expect(reader.GetAttributeCount()).toBe(3);
  const attributes: [string, string][] = [];
  while (reader.MoveToNextAttribute()) attributes.push([reader.GetNameNoNS(), reader.GetValueDecodeXml()]);
  expect(attributes).toEqual([
    ['w', 'urn:w'],
    ['note', "a > b 'c'"],
    ['id', '7'],
  ]);

  // Taken while the reader stands on the body, so that the loop ends with the body and does not go
  // on to elements outside it.
  const depth = reader.GetDepth();
  const children: [string, boolean, string][] = [];
  while (reader.ReadNextSiblingNode(depth)) {
    const name = reader.GetNameNoNS();
    const isEmpty = reader.IsEmptyNode();
    // GetText moves the reader on. Going back to the saved state lets the same element be read
    // again through the decoding method.
    const start = reader.getState();
    const text = reader.GetText();
    reader.setState(start);
    expect(reader.GetTextDecodeXml()).toBe(decodeXml(text));
    children.push([name, isEmpty, decodeXml(text)]);
  }
  // The text of the second paragraph is only the CDATA directly inside it; " A & B " lies deeper
  // and is not included.
  expect(children).toEqual([
    ['p', true, ''],
    ['p', false, '<&>'],
    ['sectPr', true, ''],
  ]);
  expect(reader.Read()).toBe(false);
  // A regular end leaves this flag false; text that is cut off sets it, as a test below shows.
  expect(reader.stop).toBe(false);
});

test('an empty element starts and ends, each event at its depth', () => {
  const reader = new StaxParser('<a><b x="1>"/>t</a>');
  const events: unknown[] = [];
  while (reader.Read()) events.push([reader.eventType, reader.depth, reader.isTagStart ? reader.name : reader.text]);
  expect(events.map((event) => (event as unknown[]).slice(0, 2))).toEqual([
    [EasySAXEvent.START_ELEMENT, 1],
    [EasySAXEvent.START_ELEMENT, 2],
    [EasySAXEvent.END_ELEMENT, 2],
    [EasySAXEvent.CHARACTERS, 1],
    [EasySAXEvent.END_ELEMENT, 1],
  ]);
  expect(events[2]).toEqual([EasySAXEvent.END_ELEMENT, 2, 'b']);
});

test.each(['<a b="c', '<a', '<a><b>', '<a b=', '<!-- x', '<a><![CDATA[ x', '<!DOCTYPE a ['])(
  'a text that is cut off ends reading: %s',
  (text) => {
    const reader = new StaxParser(text);
    // The limit makes a reader that no longer moves on fail here instead of looping forever.
    for (let i = 0; reader.Read(); i++) expect(i).toBeLessThan(10);
    expect(reader.stop).toBe(true);
    expect(reader.Read()).toBe(false);
  },
);

test('names in other letters are refused by parseNode, and read all the same', () => {
  expect(new StaxParser('<ключ>').parseNode(0)).toBe(-1);
  const reader = new StaxParser('<ключ x="1">v</ключ>');
  reader.Read();
  expect([reader.name, reader.GetText()]).toEqual(['ключ', 'v']);
});

// Names count in any case, and unknown ones stay as written. So do numbers that are no character:
// 0, and 110000 in hexadecimal, one above the last code point. "toString" must not find the method
// that every object inherits.
test.each([
  ['&AMP;&Lt;&nbsp;', '&<\u00a0'],
  ['&hellip; & &; &#x41;&#66;&#x1F600;', '&hellip; & &; AB😀'],
  ['&#0;&#x110000;&#xZZ;&toString;', '&#0;&#x110000;&#xZZ;&toString;'],
])('entities of %s', (text, decoded) => expect(decodeXml(text)).toBe(decoded));

test('ampersands far from any semicolon cost nothing', () => {
  // Only the last ampersand pairs with "amp;", so 999,999 stay as they are and one is decoded: a
  // million letters. Looking for a semicolon to the end from each one would take quadratic time.
  const text = `${'&'.repeat(1_000_000)}amp;`;
  const started = performance.now();
  expect(decodeXml(text)).toHaveLength(1_000_000);
  expect(performance.now() - started).toBeLessThan(2000);
});

test('attributes arrive under the aliases of their namespaces', () => {
  const parser = new EasySAXParser();
  parser.setup({ defaultNS: 'main', ns: { 'urn:main': 'main', 'urn:rel': 'r' } });
  const seen: unknown[] = [];
  parser.on('startNode', (_, attributes) => seen.push(attributes()));
  // The prefixes differ from the aliases on purpose: "q:id" arrives as "r:id". "z" is never
  // declared, so its attribute is dropped. The second element binds "q" to an unknown namespace
  // for itself alone; its sibling sees the outer one again. An element without attributes gives
  // true.
  parser.parse(
    '<a xmlns:m="urn:main" xmlns:q="urn:rel" m:x="1" q:id="2" z:y="3" t="&lt;"><b xmlns:q="urn:none" q:id="4" k="5"/><c q:id="6"/><d/></a>',
  );
  expect(seen.map((map) => (map === true ? true : { ...(map as object) }))).toEqual([
    { x: '1', 'r:id': '2', t: '<' },
    { k: '5' },
    { 'r:id': '6' },
    true,
  ]);
});

test('each context reads the children that it asked for', () => {
  const log: string[] = [];
  // A null context silences an element with all that is in it. The end of a child is reported to
  // its parent's context, so "a" ends under the empty path.
  const context = (path: string): ParseContext => ({
    onStartNode: (name) => (name === 'skip' ? null : context(`${path}/${name}`)),
    onEndNode: (_, name, __, isSelfClosing) => log.push(`${path} ended ${name}${isSelfClosing ? ' at once' : ''}`),
    onTextNode: (text) => log.push(`${path} text ${text}`),
  });
  const parser = new SaxParserBase();
  parser.parse('<a>1<skip><b>2</b><skip/></skip><c/><d>3</d></a>', context(''));
  expect(log).toEqual(['/a text 1', '/a ended c at once', '/a/d text 3', '/a ended d', ' ended a']);
  expect(parser.errors).toEqual([]);
  // The closing tag takes the innermost open element, "b", whatever its own name; "a" is then
  // still open at the end.
  parser.parse('<a><b></a>', context(''));
  expect(parser.errors).toEqual(['</a> closes <b>', '<a> is not closed']);
});

test('a hundred thousand nested elements are read like any other', () => {
  const depth = 100_000;
  const text = '<a>'.repeat(depth) + '</a>'.repeat(depth);
  const reader = new StaxParser(text);
  let deepest = 0;
  while (reader.Read()) deepest = Math.max(deepest, reader.depth);
  expect(deepest).toBe(depth);
  const parser = new SaxParserBase();
  const context: ParseContext = { onStartNode: () => context };
  parser.parse(text, context);
  expect(parser.depth).toBe(0);
});
