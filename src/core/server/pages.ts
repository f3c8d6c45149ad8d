// Pages of the server's own web application. They open in the browser, and the user of the app is logged in there.
import { toBase64 } from '#base/base64.ts';
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { openInBrowser } from '#device/browser.ts';
import { codApp, deviceInfo, getDeviceTypeAndOs } from '#device/identity.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { leavable } from '#ui/mask.ts';
import { getIdDitta } from '../company/company.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';
import { WS_GET } from './calls.ts';
import { address } from './request.ts';
import { accessToken } from './tokens.ts';

type Id = string | number;
/** The server's name of a page, and its parameters. */
interface Page { readonly extId: string; readonly [parameter: string]: Id | null | undefined }

/** The part of a page's address that logs the user in. It must never be logged. */
export async function idExt_getCredenzialiPaginaEsternaMrv(db: Sql): Promise<string> {
  if (accessToken.value) {
    const payload = { aziende: getIdDitta(), ...deviceInfo() };
    await WS_GET(db, 'res/mobile/RestMobile/isOkayUte', payload, 'rgute') // renews the token if it has expired
      .catch(worded((reason) => (idDev_checkNetwork() ? reason : text('mob.G_NoConnAlert'))));
    return query({ accessToken: accessToken.value });
  }
  const [login, password, version] = await Promise.all((['user', 'pwd', 'versione_svn'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  return Number(version) >= 29695 ? query({ token: toBase64(`${login}:${password}`) }) : query({ login, password });
}

/** Opens a page of the server. */
export async function idExt_apriPaginaMrvInBrowser(db: Sql, page: Page): Promise<void> {
  const credentials = await leavable(() => idExt_getCredenzialiPaginaEsternaMrv(db));
  await openInBrowser(`${address.value}merovan/Login!appCall.action?${credentials}&${query({ navigator: getDeviceTypeAndOs(), ...page })}`);
}

const query = (parameters: Readonly<Record<string, Id | null | undefined>>): string =>
  new URLSearchParams(Object.entries(parameters).flatMap(([name, value]) => (value === undefined ? [] : [[name, String(value)]]))).toString();

/** Opens a document of the library. Without a typology nothing opens. */
export async function openDocByIdLg(db: Sql, document: { id: Id; area: Id; language: Id; typology?: Id | undefined }): Promise<void> {
  const { id: idDocumentazioneT, area: idDocumentazioneArea, language: idLingua, typology: idTipologia } = document;
  if (!idTipologia) return;
  await idExt_apriPaginaMrvInBrowser(db, { extId: 'appDocumentazione', codApp, idDocumentazioneT, idDocumentazioneArea, idLingua, idTipologia });
}

/** Opens a message to the user. Without a row nothing opens. */
export async function openComTComR(db: Sql, idComunicazioniT: Id, idComunicazioniR?: Id): Promise<void> {
  if (idComunicazioniR) await idExt_apriPaginaMrvInBrowser(db, { extId: 'appComunicazioni', codApp, idComunicazioniT, idComunicazioniR });
}

/** Opens the library on the server, or the place in it that a link leads to. */
export const idDocumentazione_Open = (db: Sql, link = ''): Promise<void> =>
  idExt_apriPaginaMrvInBrowser(db, { extId: 'appDocumentazione', codApp, link: link.trim() || undefined });

/** Opens the user's charts. */
export const idGrafici_Open = (db: Sql): Promise<void> => idExt_apriPaginaMrvInBrowser(db, { extId: 'appGrps' });

/** Opens the attributes of a subject. */
export const idExt_Attributi_Open = (db: Sql, idSoggetto: Id): Promise<void> => idExt_apriPaginaMrvInBrowser(db, { extId: 'appAttr', idSoggetto });

/** Opens the history of an installation or of one of its components. */
export const idExt_StoricoImpianti_Open = (db: Sql, idImpiantoRag: Id | null, idImpiantoRAPP: Id | null = null): Promise<void> =>
  idExt_apriPaginaMrvInBrowser(db, { extId: 'appStoricoImp', idImpiantoRag, idImpiantoRAPP });

/** Opens the service order of an event. */
export const idExt_OrdineServizio_Open = (db: Sql, idEvento: Id, idPraOrdServizioT: Id): Promise<void> =>
  idExt_apriPaginaMrvInBrowser(db, { extId: 'appOrdServ', idEvento, idPraOrdServizioT });

/** Opens the budget of a subject, or of all. */
export const idExt_OpenBudget = (db: Sql, idSoggetto?: Id): Promise<void> => idExt_apriPaginaMrvInBrowser(db, { extId: 'appBudg', idSoggetto });

/** Opens the payments of a subject, or of all. */
export const idExt_OpenIncassiSogg = (db: Sql, idSoggettoApp?: Id): Promise<void> => idExt_apriPaginaMrvInBrowser(db, { extId: 'appIncassi', idSoggettoApp });

/** Opens the documents of an event. */
export const idExt_OpenDocPlanning = (db: Sql, idEvento: Id): Promise<void> => idExt_apriPaginaMrvInBrowser(db, { extId: 'appDocPlanning', idEvento });

/** Opens the charts of a subject. */
export const idExt_OpenGraficiSogg = (db: Sql, idSoggettoApp: Id, kind = ''): Promise<void> =>
  idExt_apriPaginaMrvInBrowser(db, { extId: 'appGraficoSog', idSoggettoApp, idDeskTipo: kind ? (kind === 'C' ? 1 : 7) : undefined });
