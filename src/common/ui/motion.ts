/** How panels appear and leave: 120 ms, from where they were opened. */
export const POP =
  'origin-(--transform-origin) transition-[opacity,scale] duration-120 outline-none ' +
  'data-starting-style:scale-97 data-starting-style:opacity-0 data-ending-style:scale-97 data-ending-style:opacity-0';
