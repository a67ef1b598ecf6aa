/** A mail: its web page stands in groups of its own, tag by tag. */
export const mail = String.raw`{\rtf1\ansi\fromhtml1 \deff0{\fonttbl{\f0 Arial;}}{\colortbl\red0;\red9;}{\*\formatConverter converted from html;}
\pard\plain\f0\fs24 {\*\htmltag18 <html>}{\*\htmltag2 \par }{\*\htmltag241 <style>p \{margin:0\}</style>}{\*\htmltag64}\htmlrtf {\htmlrtf0 top
{\*\htmltag84 <b>}\htmlrtf {\b \htmlrtf0 one{\*\htmltag92 </b>}\htmlrtf }\htmlrtf0 {\*\htmltag84 &nbsp;}\htmlrtf \'a0\htmlrtf0 two\htmlrtf\par}\htmlrtf0
{\*\htmltag84 <a href="http://a.example">}\htmlrtf {\field{\*\fldinst{HYPERLINK "http://a.example"}}{\fldrslt\cf1\ul \htmlrtf0 three\htmlrtf }}\htmlrtf0 {\*\htmltag92 </a>} four
{\*\htmltag84 <i>}five{\*\htmltag92 </i>}{\*\htmltag116 <br>}\htmlrtf\line\htmlrtf0 six{\*\htmltag64} seven{\*\htmltag27 </html>}}`;
