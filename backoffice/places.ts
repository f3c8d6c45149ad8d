// Countries, and the provinces of Italy.
const countryNames = new Intl.DisplayNames('it', { type: 'region' });
export const nazioni = ['IT', 'AT', 'BE', 'CH', 'DE', 'ES', 'FR', 'GB', 'NL', 'PT', 'SI'].map((iso) => ({ iso, des: countryNames.of(iso) }));

/** Provinces by region. */
const regions = [
  'MI Milano, BG Bergamo, BS Brescia, CO Como, MB Monza e Brianza, VA Varese',
  'TO Torino, CN Cuneo, NO Novara',
  'VE Venezia, PD Padova, TV Treviso, VI Vicenza, VR Verona',
  'BO Bologna, MO Modena, PR Parma, RN Rimini',
  'FI Firenze, PI Pisa, SI Siena',
  'RM Roma, LT Latina',
  'NA Napoli, SA Salerno',
  'BA Bari, LE Lecce',
  'PA Palermo, CT Catania',
];
export const prov = regions.flatMap((provinces, region) => provinces.split(', ').map((province) => {
  const [code, ...name] = province.split(' ');
  return { sigla: `IT${code}`, des: name.join(' '), sig_stato: 'IT', sig_prov: code, id_reg: region + 1 };
}));
