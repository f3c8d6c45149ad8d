// The templates by which the app prints documents. Whoever draws them needs HTML and the names of the values.

const style = `<style>
  body { font: 11px Arial; color: #222 }
  h1 { margin: 0; font-size: 20px }
  .top, .end { display: flex; justify-content: space-between; gap: 24px; margin-bottom: 16px }
  .box { flex: 1; padding: 8px; border: 1px solid #999; border-radius: 6px; line-height: 1.4 }
  table { width: 100%; border-collapse: collapse }
  th { padding: 5px; background: #122640; color: #fff; text-align: left }
  td { padding: 5px; border-bottom: 1px solid #ddd; vertical-align: top }
  .figure { text-align: right }
  .end { margin-top: 16px; break-inside: avoid }
  .sign { height: 70px }
</style>`;

/** The foot of the page, with a place for the signature if it is drawn on the device. */
export const foot = (signature = ''): string => `<div class="end">
    <div class="box">($txt_des_pag$): ($des_pag$)<br>($txt_dt_consegna$): ($dtCons$)<br>($txt_agente$): ($agente$)</div>
    ${signature && `<div class="box sign">${signature}</div>`}
    <div class="box figure">($txt_tot_imp$) ($tot_imp$)<br>($txt_tot_iva$) ($tot_iva$)<br><b>($txt_tot_doc$) ($tot_doc$)</b></div>
  </div>`;

export const printTemplates = {
  testaD: `${style}
    <div class="top"><h1>($desDoc$) ($nrDoc$)</h1><div>($txt_data$) ($dataDoc$)</div></div>
    <div class="top">
      <div class="box"><b>($desSoggetto$)</b><br>($indirizzoSogg$)<br>($capSog$) ($localitaSogg$) ($provinciaSogg$)</div>
      <div class="box"><b>($txt_destinazione$)</b><br>($dest_rs1$) ($dest_rs2$)<br>($dest_ind$)<br>($dest_loc$)</div>
    </div>`,
  corpoD: `<table>
    <thead><tr>
      <th>($txt_cod_art$)</th><th>($txt_descr_art$)</th><th class="figure">($txt_qta$)</th><th class="figure">($txt_uni$)</th><th>($txt_sconti$)</th>
      <th class="figure">($txt_tot_rigo$)</th>
    </tr></thead>
    <tbody><tr>
      <td>($cod_art$)</td><td>($descr_art$) ($cod_colore$) ($note$)</td><td class="figure">($qta$) ($cod_um$)</td><td class="figure">($unitario$)</td><td>($sconti$)</td>
      <td class="figure">($tot_rigo$)</td>
    </tr></tbody></table>`,
  piedeD: foot(),
};
