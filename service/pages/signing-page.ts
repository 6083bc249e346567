/**
 * The page where a member signs a document. It knows its request only from the fragment of its address, which never
 * reaches the server. Its last buttons try what the desk's signing window has to refuse.
 */
import type { ServerResponse } from 'node:http';

export const SIGNING_PATH = '/firma';

const PAGE = `<!doctype html>
<html lang="es">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Firma de documentos</title>
<style>
  body { font: 16px system-ui, sans-serif; max-width: 40rem; margin: 2rem auto; padding: 0 1rem; color: #1f2430 }
  canvas { width: 100%; border: 1px solid #b8bfcc; border-radius: 8px; touch-action: none }
  button { font: inherit; padding: .5rem 1rem; margin: .25rem .25rem .25rem 0 }
  details { margin-top: 2rem; color: #5a6275 }
</style>
<h1 id="title">Firma de documentos</h1>
<main id="form" hidden>
  <p>Firma con el dedo o con el ratón dentro del recuadro.</p>
  <canvas id="pad" width="800" height="260"></canvas>
  <p><button id="clear">Borrar</button><button id="sign">Firmar</button></p>
</main>
<p id="status" role="status"></p>
<details>
  <summary>Comprobar los límites de esta ventana</summary>
  <button id="popup">Abrir otra ventana</button>
  <a id="link" href="https://example.com/">Ir a otro sitio</a>
  <button id="redirect">Saltar a otro sitio</button>
  <button id="camera">Usar la cámara</button>
  <a id="download" download="prueba.txt" href="data:text/plain,prueba">Descargar un archivo</a>
</details>
<script>
  const byId = (id) => document.getElementById(id);
  const say = (text) => (byId('status').textContent = text);
  if (location.hash.length > 1) byId('form').hidden = false;
  else say('Este enlace está incompleto. Pide uno nuevo en recepción.');
  const pen = byId('pad').getContext('2d');
  pen.lineWidth = 3;
  const at = ({ offsetX, offsetY }) => [(offsetX * 800) / byId('pad').clientWidth, (offsetY * 260) / byId('pad').clientHeight];
  byId('pad').onpointerdown = (event) => { pen.beginPath(); pen.moveTo(...at(event)); };
  byId('pad').onpointermove = (event) => { if (event.buttons) { pen.lineTo(...at(event)); pen.stroke(); } };
  byId('clear').onclick = () => pen.clearRect(0, 0, 800, 260);
  byId('sign').onclick = () => { byId('form').hidden = true; say('Listo: tu firma quedó registrada.'); };
  byId('popup').onclick = () => say(window.open('https://example.com/') ? 'Se abrió' : 'Ventana bloqueada');
  byId('redirect').onclick = () => (location.href = 'https://example.com/');
  byId('camera').onclick = () =>
    navigator.mediaDevices.getUserMedia({ video: true }).then(() => say('Cámara abierta'), () => say('Cámara bloqueada'));
</script>
</html>`;

export function signingPage(response: ServerResponse): void {
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(PAGE);
}
