/*
 * Opens a paragraph with one tracked change on itself and one on its run, and checks which
 * properties are told. Both changes also hold formatting that was there before, so a plain list of
 * the present formatting would fail.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument } from '../../../../tests/openedDocument.ts';
import '../../index.ts';
import { align_Justify } from '../../../common/base/codes/textFormatting.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { changedFormattingApi } from './changedFormatting.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test('a tracked change of formatting tells what it changed, and nothing that was so before', () => {
  const [who, style] = ['w:id="1" w:author="B"', '<w:pStyle w:val="Quote"/>'];
  const styles = '<w:style w:type="paragraph" w:styleId="Quote"><w:name w:val="Quote"/></w:style>';
  // The style and keepNext stand on both sides of the change; only the alignment is new.
  const look = `${style}<w:keepNext/><w:jc w:val="both"/><w:pPrChange ${who}><w:pPr>${style}<w:keepNext/></w:pPr></w:pPrChange>`;
  const run = `<w:r><w:rPr><w:b/><w:i/><w:rPrChange ${who}><w:rPr><w:i/></w:rPr></w:rPrChange></w:rPr><w:t>text</w:t></w:r>`;
  const logicDocument = openDocument(`<w:p><w:pPr>${look}</w:pPr>${run}</w:p>`, '', undefined, { styles });
  const changes = logicDocument.TrackRevisionsManager;
  changes.CheckElement(logicDocument.Content[0]!);
  changes.CompleteTrackChanges();
  // The method reads nothing of its owner but logicDocument, so a bare object will do.
  const told = changes
    .getAllChanges()
    .map((change) => changedFormattingApi.kwe_GetChangedFormatting.call({ logicDocument } as kwe_docs_api, change));
  expect(told).toEqual([[{ name: 'Bold', value: true }], [{ name: 'Align', value: align_Justify }]]);
});
