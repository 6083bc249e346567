/**
 * A stand-in for the page where members sign documents. It reads its request from the URL fragment, which never reaches
 * a server, and has buttons for the actions that the desk's signing window must block.
 */
import type { ServerResponse } from 'node:http';

export const SIGNING_PATH = '/firma';

const PAGE = `<!doctype html>
<html lang="es">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Firma de documentos</title>
<style>
  body { font: 16px system-ui, sans-serif; max-width: 34rem; margin: 2rem auto; padding: 0 1rem; color: #1f2430 }
  button, a { display: block; font: inherit; margin: .75rem 0 }
</style>
<h1>Firma de documentos</h1>
<p id="request"></p>
<button id="popup">Abrir otra ventana</button>
<button id="redirect">Saltar a otro sitio</button>
<button id="camera">Usar la cámara</button>
<a id="link" href="https://example.com/">Ir a otro sitio</a>
<a id="download" download="prueba.txt" href="data:text/plain,prueba">Descargar un archivo</a>
<p id="status" role="status"></p>
<script>
  const byId = (id) => document.getElementById(id);
  const say = (text) => (byId('status').textContent = text);
  byId('request').textContent =
    location.hash.length > 1 ? 'Solicitud recibida.' : 'Este enlace está incompleto. Pide uno nuevo en recepción.';
  byId('popup').onclick = () => say(window.open('https://example.com/') ? 'Se abrió' : 'Ventana bloqueada');
  byId('redirect').onclick = () => (location.href = 'https://example.com/');
  byId('camera').onclick = () =>
    navigator.mediaDevices.getUserMedia({ video: true }).then(() => say('Cámara abierta'), () => say('Cámara bloqueada'));
</script>
</html>`;

export function signingPage(response: ServerResponse): void {
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(PAGE);
}
