// The forms that contracts are printed on. They all have the same fields: lines of text in which the app replaces the names in angle brackets, groups of
// radio buttons, and fields for signatures.
import { pdfOf, pdfStream, pdfText } from '../files.ts';

const lines = [
  'Contratto n. <num_contr> - <luogo_stipula>, <data_stipula>', '<int_nome_cognome>, nato il <int_dt_nascita> a <int_luogo_nascita>, C.F. <int_cod_fis>',
  '<int_indirizzo>, <int_cap> <int_localita> (<int_prov>) - <int_email1> - <int_telefono>', 'Fatturazione: <fat_nome_cognome>, <fat_indirizzo>, <fat_cap> <fat_loc> (<fat_prov>)',
  'IBAN <fat_iban> - <fat_banca> - <bon_agenzia> - mandato <rif_mandato> <rif_mandato_alb>', '<descrizione_prodotto>',
  ...[1, 2, 3].map((n) => `<descrizione_prodotto${n}> <nr_suite${n}> <codice_periodo${n}> <millesimi${n}> <anno_consegna${n}>`),
  ...[1, 2, 3, 4].map((n) => `<data_rata_${n}> <imp_rata_${n}> <tipo_pag_${n}>`),
  'Permuta: contratto <num_contr_primo> del <data_primo>, <primo_intestatario>: <toto_perm>', 'Allegati: <imp_allegato_1> <imp_allegato_2>', 'Bonifico: <imp_rata> il <data_rata>',
  'Da pagare: <imp_tot_paga> - totale <importo_totale> (<importo_totale_letter>)',
];

const groups: Readonly<Record<string, readonly string[]>> = {
  Group1: ['vero1', 'falso1', 'vero2'], Group2: ['vero2', 'falso2'], Group3: ['vero3', 'falso3'], Group5: ['vero1', 'vero2'], Group6: ['vero1', 'vero2'],
  Group7: ['vero1', 'vero2'], secondo_vend: ['vero1', 'vero2'], risoluzione: ['vero1', 'vero2'],
};

/** The objects before the fields: catalogue, pages, page, content and font. */
const FIRST = 6;

/** A form with a title and so many fields for signatures. */
export function form(title: string, signatures: number): Buffer {
  const widget = (rectangle: string, more: string): string => `<< /Type /Annot /Subtype /Widget /F 4 /P 3 0 R /Rect [${rectangle}] ${more} >>`;
  const texts = lines.map((line, i) => widget(`40 ${750 - i * 24} 555 ${770 - i * 24}`, `/FT /Tx /T (line${i + 1}) /V ${pdfText(line)} /DA (/Helv 9 Tf 0 g)`));
  const fields = Array.from({ length: signatures }, (_, i) => widget(`${40 + i * 175} 40 ${200 + i * 175} 90`, `/FT /Sig /T (firma${i + 1})`));
  const objects = [...texts, ...fields];
  const own = objects.map((_, i) => FIRST + i);
  const radios = Object.entries(groups).map(([name, options], row) => {
    const parent = FIRST + objects.length;
    const buttons = options.map((option, i) => widget(`${40 + i * 60} ${300 - row * 24} ${54 + i * 60} ${314 - row * 24}`,
      `/Parent ${parent} 0 R /AS /Off /MK << /CA (l) >> /AP << /N << /${option} ${parent + options.length + 1} 0 R /Off ${parent + options.length + 2} 0 R >> >>`));
    const kids = buttons.map((_, i) => parent + 1 + i);
    const drawing = (content: string): string => pdfStream(content).replace('<<', '<< /Type /XObject /Subtype /Form /BBox [0 0 14 14]');
    objects.push(`<< /FT /Btn /Ff 49152 /T (${name}) /V /Off /Kids [${kids.map((kid) => `${kid} 0 R`).join(' ')}] >>`, ...buttons, drawing('2 2 10 10 re f'), drawing('2 2 10 10 re S'));
    return { parent, kids };
  });
  const references = (numbers: readonly number[]): string => numbers.map((number) => `${number} 0 R`).join(' ');
  return pdfOf([
    `<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [${references([...own, ...radios.map(({ parent }) => parent)])}] /DA (/Helv 9 Tf 0 g) /DR << /Font << /Helv 5 0 R >> >> >> >>`,
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /Helv 5 0 R >> >> /Annots [${references([...own, ...radios.flatMap(({ kids }) => kids)])}] >>`,
    pdfStream(`BT /Helv 16 Tf 40 790 Td ${pdfText(title)} Tj ET`),
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...objects,
  ]);
}
