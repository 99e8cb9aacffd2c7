export interface Deferred<Value> {
  promise: Promise<Value>;
  resolve(value: Value): void;
  reject(error: Error): void;
}

export function deferred<Value>(): Deferred<Value> {
  let resolve!: Deferred<Value>['resolve'];
  let reject!: Deferred<Value>['reject'];
  const promise = new Promise<Value>((done, failed) => {
    resolve = done;
    reject = failed;
  });
  // Odmowa, na którą akurat nikt nie czeka, nie jest błędem programu.
  promise.catch(() => {});
  return { promise, resolve, reject };
}
