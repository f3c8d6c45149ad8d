// Fills PDF forms, has them signed in other apps, and says whether PDFs were signed or edited after they had been made.
import type { layoutMultilineText, PDFFont, PDFTextField } from '@cantoo/pdf-lib';
import { dataFolder, documentsFolder } from './files.ts';
import { all_apriFile } from './open-file.ts';
import { loadFaces } from './print/fonts.ts';

interface State {
  readonly signed: number;
  readonly unsigned: number;
  readonly edited: boolean;
  /** What its fields say, and which options are chosen, by their names. */
  readonly texts: ReadonlyMap<string, string>;
}

async function stateOf(bytes: Uint8Array): Promise<State> {
  const { PDFDocument, PDFDict, PDFName, PDFRadioGroup, PDFSignature, PDFTextField } = await import('@cantoo/pdf-lib');
  const pdf = await PDFDocument.load(bytes, { ignoreEncryption: true });
  const fields = pdf.getForm().getFields();
  const signatures = fields.filter((field) => field instanceof PDFSignature);
  const texts = fields.filter((field) => field instanceof PDFTextField || field instanceof PDFRadioGroup)
    .map((field) => [field.getName(), field.acroField.getValue()?.decodeText().trim().replace(/^Off$/, '') ?? ''] as const); // "Off": no option is chosen
  const signed = signatures.filter((field) => field.acroField.dict.lookup(PDFName.of('V')) instanceof PDFDict).length;
  const isNote = (annotation: unknown): boolean => annotation instanceof PDFDict && !/Widget|Link|Popup/.test(String(annotation.lookup(PDFName.of('Subtype'))));
  const notes = pdf.getPages().some(({ node }) => (node.Annots()?.asArray() ?? []).some((annotation) => isNote(pdf.context.lookup(annotation))));
  const revisions = [...new TextDecoder('latin1').decode(bytes).matchAll(/startxref\s+([1-9]\d*)/g)].length; // each edit is appended as one more
  return { signed, unsigned: signatures.length - signed, edited: notes || signed > 0 || revisions > 1, texts: new Map(texts) };
}

const ofEach = async <T>(paths: readonly string[], answer: (state: State) => T): Promise<Record<string, T>> =>
  Object.fromEntries(await Promise.all(paths.map(async (path) => [path, answer(await stateOf(await documentsFolder.read(path)))] as const)));

/** Whether each PDF has notes, signatures or other edits. They lie in `documentsFolder`. */
export const checkAnnotazioni = (paths: readonly string[]): Promise<Record<string, boolean>> => ofEach(paths, ({ edited }) => edited);

/** The signature fields of a PDF. */
export interface SignatureCount { readonly firmati: number; readonly non_firmati: number }

/** How many signature fields of each PDF are signed, and how many are not. */
export const checkFirme = (paths: readonly string[]): Promise<Record<string, SignatureCount>> =>
  ofEach(paths, ({ signed, unsigned }) => ({ firmati: signed, non_firmati: unsigned }));

/** Hands a PDF to the app that signs it. This app gets a copy, or may only read the file: the user chooses the signed copy when he is back. */
export const openToSign = async (path: string): Promise<void> =>
  all_apriFile(await documentsFolder.url(path), 'application/pdf', path.slice(path.lastIndexOf('/') + 1));

/**
 * Replaces a PDF by its signed copy. The answer is no, and the old PDF stays, if the copy can't be read. Only the user knows whether it belongs to this PDF,
 * unless this is a form: then the copy must have all of its fields for signatures, and say the same.
 */
export async function takeSigned(path: string, copy: Blob, isForm = false): Promise<boolean> {
  const state = await stateOf(new Uint8Array(await copy.arrayBuffer())).catch(() => undefined);
  if (!state || (isForm && !isCopy(state, await stateOf(await documentsFolder.read(path))))) return false;
  await documentsFolder.write(path, copy);
  return true;
}

/** Whether one form is a copy of another. Fields that were empty may have been filled in. */
const isCopy = (copy: State, form: State): boolean =>
  copy.signed + copy.unsigned >= form.signed + form.unsigned && [...form.texts].every(([name, text]) => !text || copy.texts.get(name) === text);

const SIZE = /[\d.]+(?=\s+Tf)/;

/**
 * Gives a text the size that the form has for it, or one in which nothing is cut off. Forms say the size for a field, for each of its places, or not at all.
 * 0 is the automatic size, which is far too large for a few words in a high field.
 */
function setSizes(field: PDFTextField, text: string, font: PDFFont, layOut: typeof layoutMultilineText): void {
  const isHigh = field.isMultiline();
  for (const place of field.acroField.getWidgets()) {
    const look = [place, field.acroField].map((part) => part.getDefaultAppearance() ?? '').find((look) => SIZE.test(look)) ?? '/Helv 0 Tf';
    const fontSize = Number(SIZE.exec(look)![0]) || (isHigh ? 10 : 0);
    const { width, height } = place.getRectangle();
    const isCut = isHigh ? layOut(text, { alignment: 0, fontSize, font, bounds: { x: 0, y: 0, width: width - 4, height: height - 4 } }).bounds.height > height
      : font.widthOfTextAtSize(text, fontSize) > width - 4;
    place.setDefaultAppearance(look.replace(SIZE, String(isCut ? 0 : fontSize)));
  }
}

/**
 * Fills a form in `dataFolder`, and stores it in `documentsFolder`. In its fields "<name>" is replaced by the text with this name, or by nothing if there is
 * none. A group of radio buttons with such a name takes the text as its option. The form is only added to, so that its signature fields stay as they are.
 */
export async function esporta(texts: Readonly<Record<string, string>>, form: string, path: string): Promise<void> {
  const [{ layoutMultilineText, PDFDocument, PDFRadioGroup, PDFTextField }, fontkit] = await Promise.all([import('@cantoo/pdf-lib'), import('@cantoo/fontkit')]);
  const pdf = await PDFDocument.load(await dataFolder.read(form), {
    forIncrementalUpdate: true,
    password: '', // opens a form that only allows filling in
    updateMetadata: false, // the library would refer to data about the form that it doesn't write
  });
  pdf.registerFontkit(fontkit.default);
  const font = await pdf.embedFont((await loadFaces()).regular.bytes, { subset: true }); // the fonts that every PDF has write "?ód?" for "Łódź"
  for (const field of pdf.getForm().getFields()) {
    if (field instanceof PDFTextField) {
      const text = (field.acroField.getValue()?.decodeText() ?? '').replace(/<(\w+)>/g, (_, name: string) => texts[name] ?? '');
      if (text.length > (field.getMaxLength() ?? Infinity)) field.acroField.setMaxLength(text.length); // an IBAN of another country can need more boxes
      field.setText(text);
      setSizes(field, text, font, layoutMultilineText);
      field.updateAppearances(font); // without this the text stays invisible
    } else if (field instanceof PDFRadioGroup) {
      const option = field.getOptions().find((option) => option.replace(/[<>]/g, '') === texts[field.getName()]);
      if (option) field.select(option);
    }
  }
  await documentsFolder.write(path, await pdf.save({ rewrite: pdf.context.isDecrypted })); // the library can't add to a protected form, and writes it without its protection
}
