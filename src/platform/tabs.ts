/** Hears what other tabs of the app tell about a topic. Returns the function that tells them something. */
export function listenToTabs<T>(topic: string, hear: (message: T) => void): (message: T) => void {
  // Node has the channel too, but there it would join tests that know nothing of each other.
  if (typeof BroadcastChannel === 'undefined' || typeof location === 'undefined') return () => {};
  const channel = new BroadcastChannel(topic);
  channel.onmessage = (event) => hear(event.data);
  return (message) => channel.postMessage(message);
}
