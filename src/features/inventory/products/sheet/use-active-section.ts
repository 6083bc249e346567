/** Which section of a long form is in view, for tabs that follow the scroll. */
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

/** A section counts as reached once its top is this close to the container's. */
const REACHED_PX = 56;
/** Left free above a section that a tab leads to. */
const MARGIN_PX = 16;

/** Each section is marked with `data-section`. */
export function useSeccionActiva(ids: readonly string[], container: RefObject<HTMLElement | null>) {
  const [active, setActive] = useState(ids[0]);
  /** Where a tab is scrolling to. Other sections pass on the way. */
  const goal = useRef<number | null>(null);

  const topOf = (id: string) => {
    const section = container.current!.querySelector(`[data-section="${id}"]`);
    return section ? section.getBoundingClientRect().top - container.current!.getBoundingClientRect().top : Infinity;
  };

  const follow = useEffectEvent(() => {
    const { scrollTop, scrollHeight, clientHeight } = container.current!;
    // The last section may be too short to reach the top.
    const isAtEnd = scrollTop > 0 && scrollTop + clientHeight >= scrollHeight - 2;
    const reached = isAtEnd ? ids.at(-1) : ids.findLast((id) => topOf(id) <= REACHED_PX);
    if (goal.current === null) setActive(reached ?? ids[0]);
  });

  useEffect(() => {
    const element = container.current!;
    const listening = new AbortController();
    const { signal } = listening;
    element.addEventListener('scroll', () => follow(), { signal, passive: true });
    const leaveWay = () => {
      const hasArrived = goal.current === null || Math.abs(element.scrollTop - goal.current) < 2;
      goal.current = null;
      // A field that took the focus meanwhile has led the scroll elsewhere.
      if (!hasArrived) follow();
    };
    for (const type of ['scrollend', 'wheel', 'pointerdown', 'keydown'])
      element.addEventListener(type, leaveWay, { signal, passive: true });
    // A field that is still in view when it takes the focus would otherwise be scrolled away.
    const stopAtField = () => {
      if (goal.current === null) return;
      element.scrollTo({ top: element.scrollTop, behavior: 'instant' });
      leaveWay();
    };
    element.addEventListener('focusin', stopAtField, { signal });
    follow();
    return () => listening.abort();
  }, [container]);

  function goTo(id: string) {
    const element = container.current!;
    const before = element.scrollTop;
    const furthest = element.scrollHeight - element.clientHeight;
    const top = Math.min(Math.max(0, before + topOf(id) - MARGIN_PX), furthest);
    const isReduced = matchMedia('(prefers-reduced-motion: reduce)').matches;
    goal.current = Math.abs(top - before) >= 1 ? top : null;
    element.scrollTo({ top, behavior: isReduced ? 'instant' : 'smooth' });
    setActive(id);
  }

  return { active, goTo };
}
