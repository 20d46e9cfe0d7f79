import type { Duty, Service } from './service';

/** Lets every duty look each second what is due, until the returned function is called. One that fails stops no other. */
export function startClock(service: Service, duties: readonly Duty[]): () => void {
  const failures = new Map<Duty, string>();
  const timer = setInterval(() => {
    for (const duty of duties) {
      try {
        duty(service);
        failures.delete(duty);
      } catch (error) {
        const failure = String(error);
        // What fails every second is told once.
        if (failures.get(duty) !== failure) service.log(`Not done in time: ${error instanceof Error ? error.stack : failure}`);
        failures.set(duty, failure);
      }
    }
  }, 1000);
  return () => clearInterval(timer);
}
