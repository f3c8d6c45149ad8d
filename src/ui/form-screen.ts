import { Screen } from './screen.ts';

/**
 * A screen with a form. It asks the user before unsaved entries are lost. Buttons that leave it without saving call `back`.
 * If a save is refused because of a field, it throws a `FieldFailure`, and the field gets the focus.
 */
export abstract class FormScreen<P = void, R = void> extends Screen<P, R> {
  private saved?: string;

  /** Everything that the user can change here. It is compared as JSON with what was saved. */
  protected abstract entries(): unknown;

  /** Notes that the current entries are saved. This is called once `initialize` has filled the form, and must be called after a save that doesn't close it. */
  protected settle(): void {
    this.saved = JSON.stringify(this.entries());
  }

  override unsaved(): boolean {
    return this.saved !== undefined && JSON.stringify(this.entries()) !== this.saved;
  }

  protected override firstUpdated(): void {
    const noteEarly = (): void => { this.saved ??= ''; }; // a quick user has changed something before the form was filled
    for (const event of ['input', 'ionInput', 'ionChange']) this.addEventListener(event, noteEarly, { capture: true });
    void this.begun.then(() => { if (this.saved === undefined) this.settle(); });
  }
}
