/** For listeners on the whole window: neither the browser nor the page acts on the event any more. */
export function consume(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
