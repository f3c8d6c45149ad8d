// The font of all prints. It has the widths of Arial, which phones don't have, so that pages break at the same places everywhere.
import { fromBase64 } from '#base/base64.ts';
import type { Font } from './layout.ts';

type Face = 'regular' | 'bold' | 'italic' | 'boldItalic';

interface Style { readonly bytes: Uint8Array; readonly address: string }
export type Faces = Readonly<Record<Face, Style>>;

let loading: Promise<Faces> | undefined;
/** Loads the font once. After a failure the next use tries again. */
export const loadFaces = (): Promise<Faces> => loading ??= load().catch((error: Error) => {
  loading = undefined;
  throw error;
});

async function load(): Promise<Faces> {
  const files = await Promise.all([
    import('@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf?inline'),
    import('@expo-google-fonts/arimo/700Bold/Arimo_700Bold.ttf?inline'),
    import('@expo-google-fonts/arimo/400Regular_Italic/Arimo_400Regular_Italic.ttf?inline'),
    import('@expo-google-fonts/arimo/700Bold_Italic/Arimo_700Bold_Italic.ttf?inline'),
  ]);
  const [regular, bold, italic, boldItalic] = files.map(({ default: file }): Style => {
    const bytes = fromBase64(file.slice(file.indexOf(',') + 1));
    return { bytes, address: URL.createObjectURL(new Blob([bytes])) };
  }) as [Style, Style, Style, Style];
  return { regular, bold, italic, boldItalic };
}

const faceOf = ({ bold, italic }: Font): Face => (bold ? (italic ? 'boldItalic' : 'bold') : italic ? 'italic' : 'regular');

export const bytesOf = (faces: Faces, font: Font): Uint8Array => faces[faceOf(font)].bytes;

/** The rules by which a page uses the font in the place of Arial, also where no font is given. */
export const fontRules = (faces: Faces): string => ['Arial', 'Helvetica', 'Verdana'].flatMap((name) => (Object.keys(faces) as Face[]).map((face) => `
  @font-face {
    font-family: ${name}; font-weight: ${face.startsWith('bold') ? 'bold' : 'normal'}; font-style: ${/italic/i.test(face) ? 'italic' : 'normal'};
    src: url(${faces[face].address});
  }`)).join('') + ' html { font-family: Arial; }';
