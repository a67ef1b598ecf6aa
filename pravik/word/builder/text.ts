import { text, whole, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import {
  ApiDocument,
  ApiDocumentContent,
  ApiParagraph,
  ApiRun,
  private_GetSupportedDocContentElement,
} from './frame.ts';

const content = methodFor<ApiDocumentContent>();
addWrapperMethods('ApiDocumentContent', ApiDocumentContent, 'documentContent', {
  GetElementsCount: content([], ({ Document }) => Document.Content.length),
  GetElement: content([whole(0)], ({ Document: { Content } }, index) =>
    Content[index] ? private_GetSupportedDocContentElement(Content[index]) : null,
  ),
  Push: content(
    [wrapped([ApiParagraph])],
    ({ Document }, { Paragraph: paragraph }) => {
      if (paragraph.IsUseInDocument()) return false;
      Document.AddToContent(Document.Content.length, paragraph);
      return true;
    },
    { refused: false },
  ),
});
addWrapperMethods('ApiDocument', ApiDocument, 'document', {});

const paragraph = methodFor<ApiParagraph>();
addWrapperMethods('ApiParagraph', ApiParagraph, 'paragraph', {
  GetText: paragraph([], ({ Paragraph: own }) => own.GetText({ ParaSeparator: '' })),
  AddText: paragraph([text('')], ({ Paragraph: own }, value) => {
    const run = own.createRun();
    run.AddText(value);
    // The paragraph's own mark stays last.
    own.AddToContent(own.Content.length - 1, run);
    return new ApiRun(run);
  }),
});

const run = methodFor<ApiRun>();
addWrapperMethods('ApiRun', ApiRun, 'run', {
  GetText: run([], ({ Run }) => Run.GetText()),
  AddText: run([text('')], ({ Run }, value) => Run.AddText(value, Run.Content.length)),
});
