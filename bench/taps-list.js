/** By part of the app: the name of a tap, what is tapped ("<" is the button that leads back), and its content: an element, or with "!" one that has gone. */
export const taps = {
  contacts: [
    ['address book', '#desktop_tile_RUBR', '#mainContacts .search'],
    ['back from the address book', '<', '#idMain .tile'],
  ],
  documents: [
    ['documents', '#desktop_tile_DOCU', '#documentDetail .row'],
    ['a document', '#documentDetail .row-open', '#idEditDocRowGrid .name'],
    ['editor of a row', '#idEditDocRowGrid .row-open', '.frame .panel-foot'],
    ['back from the editor', '.frame .panel-foot .btn:not(.main, .danger)', '!.frame'],
    ['articles', '#idEditDocAnagButton', '#idAnagraficaArticoliPanel .empty .btn'],
    ['all articles', '#idAnagraficaArticoliPanel .empty .btn', '#idAnagArtList .row'],
    ['details of an article', '#idAnagArtList .row-open', '.frame dl'],
    ['back from the details', '<', '!.frame'],
    ['back from the articles', '<', '#idEditDocRowGrid .name'],
    ['header of a document', '#idEditTestaButton', '.ion-page:not(#idEditDoc) .panel-foot'],
    ['back from the header', '<', '#idEditDocRowGrid .name'],
    ['back from a document', '<', '#documentDetail .row'],
    ['back from the documents', '<', '#idMain .tile'],
  ],
  cases: [
    ['cases', '#desktop_tile_PRCR', '#workOrder .row'],
    ['a case', '#workOrder .row-open', '#AvanzaPratica .values, #AvanzaPratica .tree'],
    ['back from a case', '<', '#workOrder .row'],
    ['back from the cases', '<', '#idMain .tile'],
  ],
  planning: [
    ['calendar', '#desktop_tile_PLAN', '#PlanningPanel .row'],
    ['month', '#PlanningPanel .tab:nth-of-type(3)', '#PlanningPanel .day'],
    ['day', '#PlanningPanel .tab:nth-of-type(1)', '#PlanningPanel .row'],
    ['an event', '#PlanningPanel .row-open', '.ion-page:not(#PlanningPanel) dl'],
    ['back from an event', '<', '#PlanningPanel .row'],
    ['back from the calendar', '<', '#idMain .tile'],
  ],
};
