/**
 * Says why the interface did not start, where the window would otherwise stay blank. It stands outside the interface's
 * modules: a module that can't be downloaded throws nothing, and what breaks them must not break this.
 */
(() => {
  // Zero point of the milestones, which are kept as milliseconds since this script ran.
  const guardian = Date.now();
  const hitos = [];
  window.__arranque = { guardian, hitos };
  // Other scripts call this through `window`; a mark made 120 ms after the start is stored as
  // "name@120". The array is the one that `__arranque` exposes, so later marks show up there too.
  window.__hitoArranque = (name) => {
    hitos.push(`${name}@${Date.now() - guardian}`);
  };

  let yaPintado = false;
  // Looked up anew on each call, because the element may not exist yet when this script runs.
  const raiz = () => document.getElementById('root');
  // Any child of the root counts as a started interface; from then on errors no longer bring up
  // this screen.
  const montada = () => Boolean(raiz()?.hasChildNodes());

  /** As text only: what failed may carry markup from outside. */
  const texto = (element, text) => {
    element.appendChild(document.createTextNode(text));
    return element;
  };

  // Anything can be thrown or rejected with, not just errors: a TypeError gives "TypeError:
  // message", a plain string gives itself, and undefined gives the fixed text.
  const describir = (value) => {
    if (!value) return 'error desconocido';
    if (!value.message) return String(value);
    return value.name ? `${value.name}: ${value.message}` : value.message;
  };

  const pintarFallo = (detail) => {
    const root = raiz();
    // One failure often sets off others, and the first one shown stays. Without a root the flag
    // remains unset, so a later failure can still be painted.
    if (yaPintado || montada() || !root) return;
    yaPintado = true;

    // Attaches the element to its parent at once and returns it, so that calls can nest and the
    // caller can still set a role, an id or a handler.
    const add = (parent, tag, style, text = '') => {
      const element = document.createElement(tag);
      element.style.cssText = style;
      parent.appendChild(texto(element, text));
      return element;
    };
    const screen = add(
      root,
      'main',
      'position:fixed;inset:0;overflow:auto;display:flex;padding:24px;' +
        'background:#f3f4f7;color:#171a24;font:13px/20px system-ui,sans-serif',
    );
    const card = add(
      screen,
      'div',
      'margin:auto;max-width:560px;padding:24px;background:#fff;border:1px solid rgb(24 28 45 / 9%);border-radius:16px',
    );
    card.setAttribute('role', 'alert');
    add(card, 'h1', 'margin:0 0 8px;font-size:20px;line-height:28px;font-weight:600', 'Nubo Desk no pudo iniciar');
    add(
      card,
      'p',
      'margin:0',
      'La aplicación falló antes de mostrar la pantalla. Tus datos en la nube no se han tocado.',
    );
    const causes = add(card, 'ul', 'margin:12px 0;padding-left:20px;color:#5a6072;list-style:disc');
    for (const cause of [
      'Si el navegador tiene bloqueados los datos de sitio o cookies para esta dirección, habilítalos: la app guarda su copia local aquí.',
      'Si estás en una ventana privada, prueba en una normal.',
      'Si la app acaba de actualizarse, recarga con Ctrl+F5.',
    ])
      add(causes, 'li', 'margin:4px 0', cause);
    // The detail may be long, so it wraps and scrolls within its own box and the button below
    // stays within reach.
    add(
      card,
      'pre',
      'max-height:8rem;margin:0 0 16px;padding:8px 12px;overflow:auto;white-space:pre-wrap;overflow-wrap:anywhere;' +
        'background:#f3f4f7;border-radius:8px;font:12px/18px ui-monospace,monospace',
      detail,
    ).id = 'bootstrap-error-detalle';
    const retry = add(
      card,
      'button',
      'height:36px;padding:0 14px;border:0;border-radius:8px;background:#4a4ae8;color:#fff;font:600 13px system-ui,sans-serif',
      'Reintentar',
    );
    retry.type = 'button';
    retry.onclick = () => location.reload();
  };

  // `event.error` is empty for errors of scripts from another origin, and then the message has to
  // do. Failed resources don't bubble, so they don't reach this listener.
  window.addEventListener('error', (event) => pintarFallo(describir(event.error || event.message)));
  // A resource's failure carries no error and is only seen on its way down.
  window.addEventListener(
    'error',
    ({ target }) => {
      // The capturing listener also receives the script errors raised on the window itself, which
      // the listener above already handles.
      if (target === window || !target?.tagName) return;
      const { tagName, src, href } = target;
      // Only scripts and style sheets count; a missing image or icon doesn't keep the interface
      // from starting.
      if (tagName === 'SCRIPT' || (tagName === 'LINK' && target.rel === 'stylesheet'))
        pintarFallo(`No se pudo cargar ${src || href || tagName}`);
    },
    true,
  );
  // Covers failures inside promises, such as a rejected dynamic import, which raise no "error"
  // event.
  window.addEventListener('unhandledrejection', ({ reason }) => pintarFallo(describir(reason)));
})();
