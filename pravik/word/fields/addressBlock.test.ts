/*
 * Checks how the address of a recipient is put together from columns named in different languages.
 */
import { expect, test } from 'vitest';
import { addressOf } from './addressBlock.ts';
import { CFieldInstructionParser } from './CFieldInstructionParser.ts';
import type { CFieldInstructionADDRESSBLOCK } from './instructions/plainInstructions.ts';

// With \d the country decides on the town line: Spain puts the code first, the UK last, and Japan,
// which is in neither list, keeps the usual template.
test.each([
  ['\\l 1034', 'España', '28001 Madrid/España'],
  ['\\l 1033', 'Spain', '28001 Madrid/Spain'],
  ['\\l 1033', 'UK', 'Madrid 28001/UK'],
  ['', 'Japan', 'Madrid 28001/Japan'],
])('an address with the code "%s" has its town as people write it in %s', (language, país, address) => {
  const line = `ADDRESSBLOCK ${language} \\c 1 \\d`;
  const instruction = new CFieldInstructionParser().GetInstructionClass(line) as CFieldInstructionADDRESSBLOCK;
  const recipient = { Ciudad: 'Madrid', 'Código postal': '28001', País: país };
  expect(addressOf(recipient, instruction)?.replaceAll('\n', '/')).toBe(address);
});

// "Full Name" counts as a last name, so "Ann " is cut from its front before both are joined.
test('the whole name beside the first one repeats nothing', () => {
  const instruction = new CFieldInstructionParser().GetInstructionClass(
    'ADDRESSBLOCK',
  ) as CFieldInstructionADDRESSBLOCK;
  expect(addressOf({ 'First Name': 'Ann', 'Full Name': 'Ann Lee' }, instruction)).toBe('Ann Lee');
});
