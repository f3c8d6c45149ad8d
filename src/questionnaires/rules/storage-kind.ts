/** How the values of an attribute are stored, by the letter for its kind of data: as numbers (N), as times (D), as values of a table (A), or else as texts (C). */
export function qst_getTipoDatiAttrPerTipoAttr(dataType: string | null | undefined): 'N' | 'D' | 'A' | 'C' {
  if (['M', 'I', 'N', 'O'].includes(dataType ?? '')) return 'N';
  if (dataType === 'H' || dataType === 'D') return 'D';
  return dataType === 'A' ? 'A' : 'C';
}
