"""A browser window on a screen that nobody sees. Unlike WebKit's own test browser it keeps files, as long as it is open."""
import os
import subprocess
from tempfile import TemporaryDirectory

# Each window has its own screen, because only one on a screen has the focus.
screen, told = os.pipe()
subprocess.Popen(['Xvfb', '-displayfd', str(told), '-terminate', '-screen', '0', '1300x1300x24', '-nolisten', 'tcp'], pass_fds=[told], stderr=subprocess.DEVNULL)
os.environ['DISPLAY'] = ':' + os.read(screen, 9).decode().strip()

import gi
gi.require_version('Gtk', '3.0')
gi.require_version('WebKit2', '4.1')
from gi.repository import Gtk, WebKit2

FEATURES = ['AccessHandle', 'EnterKeyHint', 'FileSystem', 'FileSystemWritableStream', 'StorageAPI']  # Safari has them


def create(session, context):
    settings = WebKit2.Settings()
    features = WebKit2.Settings.get_all_features()
    for feature in map(features.get, range(features.get_length())):
        if feature.get_identifier() in FEATURES:
            settings.set_feature_enabled(feature, True)
    view = WebKit2.WebView(web_context=context, is_controlled_by_automation=True, settings=settings)
    window = Gtk.Window(default_width=1300, default_height=1300, child=view)
    window.show_all()
    return view


def started(context, session):
    session.connect('create-web-view', create, context)
    session.connect('will-close', Gtk.main_quit)


with TemporaryDirectory(prefix='webkit-', ignore_cleanup_errors=True) as folder:
    os.environ['TMPDIR'] = folder  # WebKit leaves a file there for each one that a test writes
    data = WebKit2.WebsiteDataManager(base_data_directory=folder, base_cache_directory=folder)
    context = WebKit2.WebContext(website_data_manager=data)
    context.set_automation_allowed(True)
    context.connect('automation-started', started)
    Gtk.Settings.get_default().props.gtk_enable_animations = False
    Gtk.main()
