// Written by scripts/build-known-styles.mjs; don't edit by hand.

/**
 * The usual styles of text documents, one a line: key, name, kind, the keys of the styles it is based on and that follows
 * it, the name of its character style, priority, flags, paragraph formatting, character formatting.
 */
export const knownStyles = `
Normal|Normal|p||||0|q||
Heading1|heading 1|p|Normal|Normal|Heading 1 Char|9|q|keepNext,keepLines,before 480,after 0,outline 0|major,bold,color accent1 shade 191,size 28
Heading2|heading 2|p|Normal|Normal|Heading 2 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 1|major,bold,color accent1,size 26
Heading3|heading 3|p|Normal|Normal|Heading 3 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 2|major,bold,color accent1
Heading4|heading 4|p|Normal|Normal|Heading 4 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 3|major,bold,italic,color accent1
Heading5|heading 5|p|Normal|Normal|Heading 5 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 4|major,color accent1 shade 127
Heading6|heading 6|p|Normal|Normal|Heading 6 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 5|major,italic,color accent1 shade 127
Heading7|heading 7|p|Normal|Normal|Heading 7 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 6|major,italic,color text1 tint 191
Heading8|heading 8|p|Normal|Normal|Heading 8 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 7|major,color text1 tint 191,size 20
Heading9|heading 9|p|Normal|Normal|Heading 9 Char|9|qu|keepNext,keepLines,before 200,after 0,outline 8|major,italic,color text1 tint 191,size 20
DefaultParagraphFont|Default Paragraph Font|c||||1|u||
NoList|No List|n||||99|u||
111111|Outline List 2|n|NoList|||99|u||
1ai|Outline List 1|n|NoList|||99|u||
ArticleSection|Outline List 3|n|NoList|||99|u||
BalloonText|Balloon Text|p|Normal||Balloon Text Char|99|u|after 0,line 240|font Tahoma,size 16
Bibliography|Bibliography|p|Normal|Normal||37|u||
BlockText|Block Text|p|Normal|||99|u|border top 2 10 accent1,border left 2 10 accent1,border bottom 2 10 accent1,border right 2 10 accent1,left 1152,right 1152|italic,color accent1
BodyText|Body Text|p|Normal||Body Text Char|99|u|after 120|
BodyText2|Body Text 2|p|Normal||Body Text 2 Char|99|u|after 120,line 480|
BodyText3|Body Text 3|p|Normal||Body Text 3 Char|99|u|after 120|size 16
BodyTextFirstIndent|Body Text First Indent|p|BodyText||Body Text First Indent Char|99|u|after 200,first 360|
BodyTextIndent|Body Text Indent|p|Normal||Body Text Indent Char|99|u|after 120,left 283|
BodyTextFirstIndent2|Body Text First Indent 2|p|BodyTextIndent||Body Text First Indent 2 Char|99|u|after 200,left 360,first 360|
BodyTextIndent2|Body Text Indent 2|p|Normal||Body Text Indent 2 Char|99|u|after 120,line 480,left 283|
BodyTextIndent3|Body Text Indent 3|p|Normal||Body Text Indent 3 Char|99|u|after 120,left 283|size 16
BookTitle|Book Title|c|DefaultParagraphFont|||33|q||bold,smallCaps,spacing 5
Caption|caption|p|Normal|Normal||35|qu|line 240|bold,color accent1,size 18
Closing|Closing|p|Normal||Closing Char|99|u|after 0,line 240,left 4252|
CommentText|annotation text|p|Normal||Comment Text Char|99|u|line 240|size 20
CommentSubject|annotation subject|p|CommentText|CommentText|Comment Subject Char|99|u||bold
Date|Date|p|Normal|Normal|Date Char|99|u||
DocumentMap|Document Map|p|Normal||Document Map Char|99|u|after 0,line 240|font Tahoma,size 16
E-mailSignature|E-mail Signature|p|Normal||E-mail Signature Char|99|u|after 0,line 240|
EndnoteText|endnote text|p|Normal||Endnote Text Char|99|u|after 0,line 240|size 20
EnvelopeAddress|envelope address|p|Normal|||99|u|after 0,line 240,left 2880|major,size 24
EnvelopeReturn|envelope return|p|Normal|||99|u|after 0,line 240|major,size 20
Footer|footer|p|Normal||Footer Char|99|u|tab center 4680,tab right 9360,after 0,line 240|
FootnoteText|footnote text|p|Normal||Footnote Text Char|99|u|after 0,line 240|size 20
Header|header|p|Normal||Header Char|99|u|tab center 4680,tab right 9360,after 0,line 240|
HTMLAddress|HTML Address|p|Normal||HTML Address Char|99|u|after 0,line 240|italic
HTMLPreformatted|HTML Preformatted|p|Normal||HTML Preformatted Char|99|u|after 0,line 240|font Consolas,size 20
Index1|index 1|p|Normal|Normal||99|u|after 0,line 240,left 220,first -220|
Index2|index 2|p|Normal|Normal||99|u|after 0,line 240,left 440,first -220|
Index3|index 3|p|Normal|Normal||99|u|after 0,line 240,left 660,first -220|
Index4|index 4|p|Normal|Normal||99|u|after 0,line 240,left 880,first -220|
Index5|index 5|p|Normal|Normal||99|u|after 0,line 240,left 1100,first -220|
Index6|index 6|p|Normal|Normal||99|u|after 0,line 240,left 1320,first -220|
Index7|index 7|p|Normal|Normal||99|u|after 0,line 240,left 1540,first -220|
Index8|index 8|p|Normal|Normal||99|u|after 0,line 240,left 1760,first -220|
Index9|index 9|p|Normal|Normal||99|u|after 0,line 240,left 1980,first -220|
IndexHeading|index heading|p|Normal|Index1||99|u||major,bold
IntenseQuote|Intense Quote|p|Normal|Normal|Intense Quote Char|30|q|border bottom 4 4 accent1,before 200,after 280,left 936,right 936|bold,italic,color accent1
List|List|p|Normal|||99|u|left 283,first -283,contextual|
List2|List 2|p|Normal|||99|u|left 566,first -283,contextual|
List3|List 3|p|Normal|||99|u|left 849,first -283,contextual|
List4|List 4|p|Normal|||99|u|left 1132,first -283,contextual|
List5|List 5|p|Normal|||99|u|left 1415,first -283,contextual|
ListBullet|List Bullet|p|Normal|||99|u|contextual|
ListBullet2|List Bullet 2|p|Normal|||99|u|contextual|
ListBullet3|List Bullet 3|p|Normal|||99|u|contextual|
ListBullet4|List Bullet 4|p|Normal|||99|u|contextual|
ListBullet5|List Bullet 5|p|Normal|||99|u|contextual|
ListContinue|List Continue|p|Normal|||99|u|after 120,left 283,contextual|
ListContinue2|List Continue 2|p|Normal|||99|u|after 120,left 566,contextual|
ListContinue3|List Continue 3|p|Normal|||99|u|after 120,left 849,contextual|
ListContinue4|List Continue 4|p|Normal|||99|u|after 120,left 1132,contextual|
ListContinue5|List Continue 5|p|Normal|||99|u|after 120,left 1415,contextual|
ListNumber|List Number|p|Normal|||99|u|contextual|
ListNumber2|List Number 2|p|Normal|||99|u|contextual|
ListNumber3|List Number 3|p|Normal|||99|u|contextual|
ListNumber4|List Number 4|p|Normal|||99|u|contextual|
ListNumber5|List Number 5|p|Normal|||99|u|contextual|
ListParagraph|List Paragraph|p|Normal|||34|q|left 720,contextual|
MacroText|macro|p|||Macro Text Char|99|u|tab left 480,tab left 960,tab left 1440,tab left 1920,tab left 2400,tab left 2880,tab left 3360,tab left 3840,tab left 4320,after 0|font Consolas,size 20
MessageHeader|Message Header|p|Normal||Message Header Char|99|u|border top 6 1 auto,border left 6 1 auto,border bottom 6 1 auto,border right 6 1 auto,shading pct20,after 0,line 240,left 1134,first -1134|major,size 24
NoSpacing|No Spacing|p||||1|q|after 0,line 240|
NormalWeb|Normal (Web)|p|Normal|||99|u||font Times New Roman,size 24
NormalIndent|Normal Indent|p|Normal|||99|u|left 720|
NoteHeading|Note Heading|p|Normal|Normal|Note Heading Char|99|u|after 0,line 240|
PlainText|Plain Text|p|Normal||Plain Text Char|99|u|after 0,line 240|font Consolas,size 21
Quote|Quote|p|Normal|Normal|Quote Char|29|q||italic,color text1
Salutation|Salutation|p|Normal|Normal|Salutation Char|99|u||
Signature|Signature|p|Normal||Signature Char|99|u|after 0,line 240,left 4252|
Subtitle|Subtitle|p|Normal|Normal|Subtitle Char|11|q||major,italic,color accent1,spacing 15,size 24
TableofAuthorities|table of authorities|p|Normal|Normal||99|u|after 0,left 220,first -220|
TableofFigures|table of figures|p|Normal|Normal||99|u|after 0|
Title|Title|p|Normal|Normal|Title Char|10|q|border bottom 8 4 accent1,after 300,line 240,contextual|major,color text2 shade 191,spacing 5,size 52
TOAHeading|toa heading|p|Normal|Normal||99|u|before 120|major,bold,size 24
TOC1|toc 1|p|Normal|Normal||39|u|after 100|
TOC2|toc 2|p|Normal|Normal||39|u|after 100,left 220|
TOC3|toc 3|p|Normal|Normal||39|u|after 100,left 440|
TOC4|toc 4|p|Normal|Normal||39|u|after 100,left 660|
TOC5|toc 5|p|Normal|Normal||39|u|after 100,left 880|
TOC6|toc 6|p|Normal|Normal||39|u|after 100,left 1100|
TOC7|toc 7|p|Normal|Normal||39|u|after 100,left 1320|
TOC8|toc 8|p|Normal|Normal||39|u|after 100,left 1540|
TOC9|toc 9|p|Normal|Normal||39|u|after 100,left 1760|
TOCHeading|TOC Heading|p|Heading1|Normal||39|qu|outline 9|
CommentReference|annotation reference|c|DefaultParagraphFont|||99|u||size 16
Emphasis|Emphasis|c|DefaultParagraphFont|||20|q||italic
EndnoteReference|endnote reference|c|DefaultParagraphFont|||99|u||superscript
FollowedHyperlink|FollowedHyperlink|c|DefaultParagraphFont|||99|u||color followedHyperlink,underline
FootnoteReference|footnote reference|c|DefaultParagraphFont|||99|u||superscript
HTMLAcronym|HTML Acronym|c|DefaultParagraphFont|||99|u||
HTMLCite|HTML Cite|c|DefaultParagraphFont|||99|u||italic
HTMLCode|HTML Code|c|DefaultParagraphFont|||99|u||font Consolas,size 20
HTMLDefinition|HTML Definition|c|DefaultParagraphFont|||99|u||italic
HTMLKeyboard|HTML Keyboard|c|DefaultParagraphFont|||99|u||font Consolas,size 20
HTMLSample|HTML Sample|c|DefaultParagraphFont|||99|u||font Consolas,size 24
HTMLTypewriter|HTML Typewriter|c|DefaultParagraphFont|||99|u||font Consolas,size 20
HTMLVariable|HTML Variable|c|DefaultParagraphFont|||99|u||italic
Hyperlink|Hyperlink|c|DefaultParagraphFont|||99|u||color hyperlink,underline
IntenseEmphasis|Intense Emphasis|c|DefaultParagraphFont|||21|q||bold,italic,color accent1
IntenseReference|Intense Reference|c|DefaultParagraphFont|||32|q||bold,smallCaps,color accent2,spacing 5,underline
LineNumber|line number|c|DefaultParagraphFont|||99|u||
PageNumber|page number|c|DefaultParagraphFont|||99|u||
PlaceholderText|Placeholder Text|c|DefaultParagraphFont|||99|s||color 808080
Strong|Strong|c|DefaultParagraphFont|||22|q||bold
SubtleEmphasis|Subtle Emphasis|c|DefaultParagraphFont|||19|q||italic,color text1 tint 127
SubtleReference|Subtle Reference|c|DefaultParagraphFont|||31|q||smallCaps,color accent2,underline
`;
