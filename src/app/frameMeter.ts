/** Tells how many pictures a second the device draws, and how long the slowest took: for who looks into why it stutters. */
export function showFrameMeter(): void {
  const meter = document.createElement('output');
  meter.className = 'pointer-events-none fixed top-0 left-0 z-50 bg-black/70 px-1 text-2xs text-white tabular-nums';
  document.body.append(meter);
  let drawn = 0;
  let slowest = 0;
  let before = performance.now();
  function draw(now: number) {
    drawn++;
    slowest = Math.max(slowest, now - before);
    before = now;
    requestAnimationFrame(draw);
  }
  requestAnimationFrame(draw);
  setInterval(() => {
    meter.value = `${drawn} fps · ${Math.round(slowest)} ms`;
    drawn = 0;
    slowest = 0;
  }, 1000);
}
