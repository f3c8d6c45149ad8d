// The server's own web pages and its files.
import { printed } from './attachments/attachments.ts';
import { printToSign } from './attachments/signed.ts';
import { attachedFile } from './attachments/store.ts';
import { contractFile } from './contracts/contracts.ts';
import { film, pdf, picture, turning } from './files.ts';
import { flag } from './library.ts';
import { isPassword, readToken } from './login.ts';

const escaped = (text: string): string => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

const html = (title: string, body: string, status = 200): Response => new Response(`<!doctype html>
<html lang="it">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <title>${escaped(title)}</title>
    <style>
      body { margin: 0 auto; max-width: 40rem; padding: 1.5rem; font: 1.0625rem/1.5 system-ui, sans-serif; color: #1c2630 }
      td { padding: .25rem 1rem .25rem 0; vertical-align: top }
    </style>
  </head>
  <body><h1>${escaped(title)}</h1>${body}</body>
</html>`, { status, headers: { 'content-type': 'text/html; charset=utf-8' } });

const file = (content: Buffer, type: string, name: string): Response =>
  new Response(new Uint8Array(content), { headers: { 'content-type': type, 'content-disposition': `inline; filename="${name}"` } });

function isSignedIn(params: URLSearchParams): boolean {
  const token = params.get('accessToken');
  if (token !== null) return readToken(token, 'access') !== undefined;
  const [user, digest] = params.has('token') ? atob(params.get('token')!).split(':') : [params.get('login'), params.get('password')];
  return isPassword('', user ?? '', digest ?? '');
}

/** A page with a link to another one and to a PDF. In the app's frame it asks the app to open them. */
const reception = (isFramed: boolean): Response => html('Accoglienza', `
  <p>Benvenuta, Anna.</p>
  <p><a href="../accoglienza/notizie.html">Notizie della giornata</a></p>
  <p><a href="../accoglienza/piantina.pdf">Piantina della sede (PDF)</a></p>
  ${isFramed ? `<script>
    addEventListener('click', (event) => {
      event.preventDefault();
      if (event.target.href) parent.postMessage({ operazione: 'open', url: event.target.href }, '*');
    });
  </script>` : ''}`);

function appPage(params: URLSearchParams): Response {
  if (!isSignedIn(params)) return html('Accesso negato', '<p>Utente non riconosciuto.</p>', 401);
  const page = params.get('extId') ?? '';
  if (page === 'appAccoglienza') return reception(params.get('fromAppSN') === 'S');
  const fields = [...params].filter(([name]) => !['accessToken', 'token', 'login', 'password', 'extId'].includes(name));
  return html(page, `<table>${fields.map(([name, value]) => `<tr><td>${escaped(name)}</td><td>${escaped(value)}</td></tr>`).join('')}</table>`);
}

const pages: Record<string, (params: URLSearchParams) => Response> = {
  'merovan/Login!appCall.action': appPage,
  'accoglienza/notizie.html': () => html('Notizie', '<p>Oggi la sede chiude alle 17.</p>'),
  'accoglienza/piantina.pdf': () => file(pdf('Piantina della sede'), 'application/pdf', 'Piantina della sede.pdf'),
  'novita.html': () => html('Novità', `
    <h2>Versione 260</h2>
    <ul><li>Il desktop si apre anche senza rete.</li><li>Le piastrelle si spostano con il dito.</li></ul>
    <p><a href="https://www.example.com/">Tutte le versioni</a></p>`),
};

/** Files that are drawn, by their folders. */
const drawn: Record<string, (path: string) => Response> = {
  guasti: () => new Response(null, { status: 504 }),
  img: (path) => file(picture(path), 'image/png', path),
  film: (path) => file(film(), 'video/mp4', path),
  giro: (path) => file(path.endsWith('rotto.seq') ? turning(path).subarray(500) : turning(path), 'application/zip', path),
};

export function openPage(path: string, params: URLSearchParams): Response | undefined {
  const [folder, ...name] = path.split('/') as [string, ...string[]];
  return drawn[folder]?.(name.join('/')) ?? pages[path]?.(params) ?? contractFile(path) ?? attachedFile(path) ?? printed(path) ?? printToSign(path) ?? flag(path);
}
