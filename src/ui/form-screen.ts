import { Screen } from './screen.ts';

/**
 * A screen that the user fills in: he is asked before entries are lost that are not saved. Buttons that leave without saving call `back`.
 * A save that is refused because of a field throws a `FieldFailure`, and leads him to that field.
 */
export abstract class FormScreen<P = void, R = void> extends Screen<P, R> {
  private saved?: string;

  /** All that the user can change here; what differs as JSON was changed. */
  protected abstract entries(): unknown;

  /** What is here now loses nothing when it is left: once `initialize` has filled the form, and after a save that doesn't close it. */
  protected settle(): void {
    this.saved = JSON.stringify(this.entries());
  }

  override unsaved(): boolean {
    return this.saved !== undefined && JSON.stringify(this.entries()) !== this.saved;
  }

  protected override firstUpdated(): void {
    void this.begun.then(() => this.settle());
  }
}
