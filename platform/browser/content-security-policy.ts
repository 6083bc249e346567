/** The Content-Security-Policy of the interface: only its own scripts run, so injected markup can't reach the bridge. */
import { createHash } from 'node:crypto';

const INLINE_SCRIPT = /<script\b(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/gi;

/**
 * Inline scripts that the page file itself holds are allowed by their hash; the development server adds one for hot
 * reload. Images and requests are not restricted, because storage addresses come from the server at run time.
 */
export function contentSecurityPolicy(html: string): string {
  const hashes = [...html.matchAll(INLINE_SCRIPT)].map(
    ([, code]) => `'sha256-${createHash('sha256').update(code!).digest('base64')}'`,
  );
  return [
    ["script-src 'self'", ...hashes].join(' '),
    // The development server reconnects from a worker that it creates from a blob.
    "worker-src 'self' blob:",
    // The PDF viewer shows a blob in a frame, which inherits this policy and embeds the document as an object.
    'frame-src blob:',
    'object-src blob:',
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
}
