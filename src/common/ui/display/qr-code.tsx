/** A text as a QR code. It is dark on white in every theme, because cameras expect that. */
import { useMemo } from 'react';
import { encode } from 'uqr';

/** Readers need this many empty modules around the code. */
const QUIET_ZONE = 4;

export function QrCode({ text, label, size = 196 }: { text: string; label: string; size?: number }) {
  const { side, squares } = useMemo(() => {
    const { data } = encode(text, { ecc: 'M', border: QUIET_ZONE });
    const dark = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')));
    return { side: data.length, squares: dark.join('') };
  }, [text]);
  return (
    <svg
      role="img"
      aria-label={label}
      width={size}
      height={size}
      viewBox={`0 0 ${side} ${side}`}
      shapeRendering="crispEdges"
      className="shrink-0 rounded-control bg-white fill-black"
    >
      <path d={squares} />
    </svg>
  );
}
