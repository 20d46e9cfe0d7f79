import { createFailureLog } from './failures';
import type { Duty, Service } from './service';

/** Lets every duty look each second what is due, until the returned function is called. One that fails stops no other. */
export function startClock(service: Service, duties: readonly Duty[]): () => void {
  const tellFailure = createFailureLog(service.log);
  const timer = setInterval(() => {
    for (const duty of duties) {
      try {
        duty(service);
      } catch (error) {
        tellFailure(duty.name || 'A deadline', error);
      }
    }
  }, 1000);
  return () => clearInterval(timer);
}
